// Caps Lock and its like: what they are set to. Asked of X11; elsewhere they count as off.
#pragma once

enum class LockKey { Caps, Num, Scroll };
bool IsLocked(LockKey key);
