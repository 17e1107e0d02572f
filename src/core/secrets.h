// Logins and passwords that the program stores: in settings files and in _Connections.
#pragma once
#include <QString>

// Encrypts with the installation's key, a random one in a file beside DB.ini that is made when it is missing. The result consists
// of hexadecimal digits; an empty text stays empty.
bool HasSecretsKey();
QString ScrambleHex(const QString& text);
QString UnscrambleHex(const QString& hex); // throws Error when it was not made with this key
// A short mark by which a text is known again, though nobody can tell from it what the text was.
QString SecretMark(const QString& text);
