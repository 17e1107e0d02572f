/*
 * Asks the X server over XKB whether the light of a lock key is on; each step that fails on the
 * way gives false.
 */
#include "shell/lock_keys.h"
#include <QGuiApplication>
#include <cstring>
#include <memory>
#define explicit explicit_ // a name in the C header
#include <xcb/xkb.h>
#undef explicit

bool IsLocked(LockKey key)
{
    const auto* const x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    if (!x11 || !x11->connection()) return false;
    xcb_connection_t& server = *x11->connection();
    // In the order of LockKey, whose value is the index here.
    constexpr const char* kNames[] = {"Caps Lock", "Num Lock", "Scroll Lock"};
    const char* const name = kNames[int(key)];
    // xcb hands its replies over to the caller, who has to release them with free.
    const auto own = [](auto* reply) { return std::unique_ptr<std::remove_pointer_t<decltype(reply)>, decltype(&free)>(reply, &free); };
    // XKB wants to be announced before its other requests; the static keeps the first answer for
    // all later calls.
    static const bool known = bool(
        own(xcb_xkb_use_extension_reply(&server, xcb_xkb_use_extension(&server, XCB_XKB_MAJOR_VERSION, XCB_XKB_MINOR_VERSION), nullptr)));
    const auto atom = own(xcb_intern_atom_reply(&server, xcb_intern_atom(&server, true, quint16(strlen(name)), name), nullptr));
    if (!known || !atom) return false;
    constexpr quint16 kUsual = 0x300, kUsualLed = 0x400; // class and number of the keyboard's lights
    const auto light = own(xcb_xkb_get_named_indicator_reply(
        &server, xcb_xkb_get_named_indicator(&server, XCB_XKB_ID_USE_CORE_KBD, kUsual, kUsualLed, atom->atom), nullptr));
    return light && light->on;
}
