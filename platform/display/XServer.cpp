/*
 * Asks the X server about the pointer, windows and clipboard, and sends it requests that change
 * windows. The functions that only ask, and the clipboard's, share one private connection, opened
 * at first need and guarded by a mutex. Those that change a window, together with TellPlace, use
 * Qt's own connection without that mutex, so that the server gets their requests in order with
 * Qt's. Replies are held by pointers that free them. A true from a function that changes a window
 * means that the request was sent, not that it was obeyed.
 */
#include "platform/display/XServer.h"

#include <QGuiApplication>

#include <poll.h>
#include <xcb/xcb.h>

#include <cstdlib>
#include <memory>
#include <mutex>

#include "platform/display/Display.h"

namespace xserver {
namespace {

// xcb allocates replies and events with malloc, so they go back through free and not delete.
template <typename Reply>
using Ptr = std::unique_ptr<Reply, decltype(&free)>;
template <typename Reply>
Ptr<Reply> Own(Reply* reply) {
    return {reply, &free};
}

// The mutex is never destroyed, so a thread that still asks while the program exits finds it
// whole. It is held for a whole question: ReadClipboard drops events that it does not wait for,
// and two readers at once would take each other's.
std::mutex& Lock() {
    static auto& lock = *new std::mutex;
    return lock;
}

xcb_connection_t* Connection() {
    if (!display::HasDisplay())
        return nullptr;
    // Made once, by the first call that finds a display. xcb_connect gives an object even when it
    // fails, so failure shows only in the error check below; a broken connection is not opened
    // again and answers null from then on.
    static xcb_connection_t* s_connection = xcb_connect(nullptr, nullptr);
    return xcb_connection_has_error(s_connection) ? nullptr : s_connection;
}

// The root of the first screen, the same one that HasCompositor asks about with the S0 in its
// name.
xcb_window_t Root(xcb_connection_t* connection) {
    return xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root;
}

xcb_atom_t Atom(xcb_connection_t* connection, const std::string& name) {
    // The 0 lets the server make the atom if nobody has named it yet. Each call waits for a reply,
    // which also sends out whatever was still buffered on the connection.
    const auto reply = Own(xcb_intern_atom_reply(
        connection, xcb_intern_atom(connection, 0, static_cast<uint16_t>(name.size()), name.data()), nullptr));
    return reply ? reply->atom : XCB_ATOM_NONE;
}

// The window manager may have put frames around it.
xcb_window_t Outermost(xcb_connection_t* connection, xcb_window_t window) {
    // Climbs one parent at a time until the next one would be the root. When a query fails, as for
    // a window that has just gone, the highest window reached so far is the answer.
    for (;;) {
        const auto tree = Own(xcb_query_tree_reply(connection, xcb_query_tree(connection, window), nullptr));
        if (!tree || tree->parent == tree->root || tree->parent == XCB_NONE)
            return window;
        window = tree->parent;
    }
}

// Answers false when the time is over.
bool WaitForEvent(xcb_connection_t* connection, std::chrono::steady_clock::time_point end, uint8_t kind,
                  Ptr<xcb_generic_event_t>& event) {
    for (;;) {
        // The queue is emptied before the thread sleeps in poll: reading a reply may already have
        // taken events off the socket, and poll would not wake for those.
        event = Own(xcb_poll_for_event(connection));
        // The top bit marks an event sent by another client. The owner of a clipboard sends its
        // notice that way, so without the mask it would not be recognised.
        if (event && (event->response_type & 0x7F) == kind)
            return true;
        if (event)
            continue;
        // Reckoned anew on each round, so unrelated events do not lengthen the wait.
        const auto left = std::chrono::duration_cast<std::chrono::milliseconds>(end - std::chrono::steady_clock::now());
        pollfd file{xcb_get_file_descriptor(connection), POLLIN, 0};
        if (left.count() <= 0 || poll(&file, 1, static_cast<int>(left.count())) <= 0)
            return false;
    }
}

void AppendProperty(xcb_connection_t* connection, xcb_window_t window, xcb_atom_t property, std::string& data,
                    xcb_atom_t& type) {
    // The 1 deletes the property once it is read, which is the sign for the owner to write the
    // next piece. The length counts units of four bytes and is large enough to take everything at
    // once.
    const auto reply = Own(xcb_get_property_reply(
        connection, xcb_get_property(connection, 1, window, property, XCB_ATOM_ANY, 0, 0x1FFFFFFF), nullptr));
    // Without a reply, data and type stay as the caller set them.
    if (!reply)
        return;
    type = reply->type;
    data.append(static_cast<const char*>(xcb_get_property_value(reply.get())),
                static_cast<size_t>(xcb_get_property_value_length(reply.get())));
}

// Large data comes in pieces; an empty one ends them.
bool ReadPieces(xcb_connection_t* connection, xcb_window_t window, xcb_atom_t property, std::string& data,
                std::chrono::steady_clock::time_point end) {
    // The property that announced the pieces held only a size, and AppendProperty has put that
    // into data.
    data.clear();
    for (;;) {
        auto event = Own<xcb_generic_event_t>(nullptr);
        if (!WaitForEvent(connection, end, XCB_PROPERTY_NOTIFY, event))
            return false;
        const auto* notice = reinterpret_cast<xcb_property_notify_event_t*>(event.get());
        // Our own deletion of the property is announced too, with another state; only a new value
        // is a piece.
        if (notice->atom != property || notice->state != XCB_PROPERTY_NEW_VALUE)
            continue;
        const size_t before = data.size();
        xcb_atom_t type = 0;
        AppendProperty(connection, window, property, data, type);
        if (data.size() == before)
            return true;
    }
}

// On the display's connection, for it must come in order with what Qt asks.
bool AskState(uint32_t window, bool isOn, const char* first, const char* second) {
    const auto* server = qApp->nativeInterface<QNativeInterface::QX11Application>();
    if (!server)
        return false;
    // No lock here: this is Qt's connection, and the calls belong to the display thread.
    xcb_connection_t* connection = server->connection();
    xcb_client_message_event_t event{};
    event.response_type = XCB_CLIENT_MESSAGE;
    event.format = 32;
    event.window = window;
    event.type = Atom(connection, "_NET_WM_STATE");
    // 1 adds the state and 0 removes it. Two states can go in one message, so both directions of
    // maximising change together.
    event.data.data32[0] = isOn;
    event.data.data32[1] = Atom(connection, first);
    event.data.data32[2] = second ? Atom(connection, second) : XCB_ATOM_NONE;
    event.data.data32[3] = 1;  // an ordinary program asks
    // Sent to the root with these masks, the message reaches the window manager, which listens
    // there and decides whether to follow it.
    xcb_send_event(connection, 0, Root(connection),
                   XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT | XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY,
                   reinterpret_cast<const char*>(&event));
    xcb_flush(connection);
    return true;
}

}  // namespace

bool QueryPointer(POINT& point) {
    std::lock_guard guard(Lock());
    xcb_connection_t* connection = Connection();
    if (!connection)
        return false;
    const auto reply =
        Own(xcb_query_pointer_reply(connection, xcb_query_pointer(connection, Root(connection)), nullptr));
    if (!reply)
        return false;
    point = {reply->root_x, reply->root_y};
    return true;
}

bool CornerOf(uint32_t window, POINT& dots) {
    std::lock_guard guard(Lock());
    xcb_connection_t* connection = Connection();
    if (!connection)
        return false;
    // The window's own origin is translated to the root, because inside a frame its plain position
    // would be relative to that frame. On failure dots is left alone.
    const auto corner = Own(xcb_translate_coordinates_reply(
        connection, xcb_translate_coordinates(connection, window, Root(connection), 0, 0), nullptr));
    if (corner)
        dots = {corner->dst_x, corner->dst_y};
    return corner != nullptr;
}

// It names a window of its own, which goes with it.
bool HasManager() {
    std::lock_guard guard(Lock());
    xcb_connection_t* connection = Connection();
    if (!connection)
        return false;
    const xcb_atom_t name = Atom(connection, "_NET_SUPPORTING_WM_CHECK");
    const auto window = Own(xcb_get_property_reply(
        connection, xcb_get_property(connection, 0, Root(connection), name, XCB_ATOM_WINDOW, 0, 1), nullptr));
    if (!window || xcb_get_property_value_length(window.get()) != sizeof(xcb_window_t))
        return false;
    // The property can outlive a manager that crashed, so its window is asked for its geometry;
    // only a living window answers.
    const xcb_window_t manager = *static_cast<const xcb_window_t*>(xcb_get_property_value(window.get()));
    return Own(xcb_get_geometry_reply(connection, xcb_get_geometry(connection, manager), nullptr)) != nullptr;
}

bool HasCompositor() {
    std::lock_guard guard(Lock());
    xcb_connection_t* connection = Connection();
    if (!connection)
        return false;
    const auto reply = Own(xcb_get_selection_owner_reply(
        connection, xcb_get_selection_owner(connection, Atom(connection, "_NET_WM_CM_S0")), nullptr));
    return reply && reply->owner != XCB_NONE;
}

bool StackBelow(uint32_t window, uint32_t above) {
    const auto* server = qApp->nativeInterface<QNativeInterface::QX11Application>();
    if (!server)
        return false;
    xcb_connection_t* connection = server->connection();
    // The values follow the order of the mask's bits, sibling before mode. A sibling must have the
    // same parent, which for a window right under the root is the outermost frame and not the
    // window inside it.
    const uint32_t values[] = {Outermost(connection, above), XCB_STACK_MODE_BELOW};
    xcb_configure_window(connection, window, XCB_CONFIG_WINDOW_SIBLING | XCB_CONFIG_WINDOW_STACK_MODE, values);
    xcb_flush(connection);
    return true;
}

bool SetOwner(uint32_t window, uint32_t owner) {
    const auto* server = qApp->nativeInterface<QNativeInterface::QX11Application>();
    if (!server)
        return false;
    // One item of 32 bits, replacing an earlier owner.
    xcb_change_property(server->connection(), XCB_PROP_MODE_REPLACE, window, XCB_ATOM_WM_TRANSIENT_FOR, XCB_ATOM_WINDOW,
                        32, 1, &owner);
    xcb_flush(server->connection());
    return true;
}

bool AskFullScreen(uint32_t window, bool isOn) {
    return AskState(window, isOn, "_NET_WM_STATE_FULLSCREEN", nullptr);
}

bool AskMaximized(uint32_t window, bool isOn) {
    return AskState(window, isOn, "_NET_WM_STATE_MAXIMIZED_HORZ", "_NET_WM_STATE_MAXIMIZED_VERT");
}

bool PlaceInDots(uint32_t window, const RECT& dots) {
    const auto* server = qApp->nativeInterface<QNativeInterface::QX11Application>();
    if (!server)
        return false;
    // Again in the order of the mask's bits. Right and bottom are exclusive: {10, 20, 110, 70}
    // becomes position 10, 20 and size 100 by 50.
    const int32_t values[] = {dots.left, dots.top, dots.right - dots.left, dots.bottom - dots.top};
    xcb_configure_window(server->connection(), window,
                         XCB_CONFIG_WINDOW_X | XCB_CONFIG_WINDOW_Y | XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT,
                         values);
    xcb_flush(server->connection());
    return true;
}

bool TellPlace(uint32_t window) {
    const auto* server = qApp->nativeInterface<QNativeInterface::QX11Application>();
    if (!server)
        return false;
    xcb_connection_t* connection = server->connection();
    // Only the size is taken from here, since this position is relative to the parent; the corner
    // comes from the translation to the root.
    const auto size = Own(xcb_get_geometry_reply(connection, xcb_get_geometry(connection, window), nullptr));
    const auto corner = Own(xcb_translate_coordinates_reply(
        connection, xcb_translate_coordinates(connection, window, Root(connection), 0, 0), nullptr));
    if (!size || !corner)
        return false;
    // xcb_send_event reads 32 bytes, but this event's struct is shorter; the union keeps the read
    // inside zeroed memory.
    union {
        char sent[32];  // what xcb reads, whatever the event
        xcb_configure_notify_event_t event;
    } notice{};
    notice.event.response_type = XCB_CONFIGURE_NOTIFY;
    notice.event.event = notice.event.window = window;
    notice.event.x = corner->dst_x;
    notice.event.y = corner->dst_y;
    notice.event.width = size->width;
    notice.event.height = size->height;
    // With an empty mask the event goes to the client that made the window.
    xcb_send_event(connection, 0, window, XCB_EVENT_MASK_NO_EVENT, notice.sent);
    xcb_flush(connection);
    return true;
}

bool ReadClipboard(const std::string& target, std::string& data, std::chrono::milliseconds limit) {
    std::lock_guard guard(Lock());
    xcb_connection_t* connection = Connection();
    if (!connection)
        return false;
    // One deadline for the whole transfer, pieces included. The lock is held until then, so other
    // callers may wait as long.
    const auto end = std::chrono::steady_clock::now() + limit;
    const xcb_atom_t clipboard = Atom(connection, "CLIPBOARD"), property = Atom(connection, "VELMORA_PASTE"),
                     pieces = Atom(connection, "INCR");
    // An unseen window to receive the answer: the owner writes into its property. It must listen
    // to property changes from the start, or ReadPieces would hear of no piece.
    const xcb_window_t window = xcb_generate_id(connection);
    const uint32_t events = XCB_EVENT_MASK_PROPERTY_CHANGE;
    xcb_create_window(connection, 0, window, Root(connection), 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY, 0,
                      XCB_CW_EVENT_MASK, &events);
    xcb_convert_selection(connection, window, clipboard, Atom(connection, target), property, XCB_CURRENT_TIME);
    xcb_flush(connection);

    auto event = Own<xcb_generic_event_t>(nullptr);
    // An owner that cannot give the target answers too, but names no property.
    bool read = WaitForEvent(connection, end, XCB_SELECTION_NOTIFY, event) &&
                reinterpret_cast<xcb_selection_notify_event_t*>(event.get())->property != XCB_NONE;
    if (read) {
        data.clear();
        xcb_atom_t type = 0;
        AppendProperty(connection, window, property, data, type);
        if (type == pieces)
            read = ReadPieces(connection, window, property, data, end);
    }
    // Reached on success, refusal and timeout alike, so no window is left behind. After a false,
    // data may hold part of the text.
    xcb_destroy_window(connection, window);
    xcb_flush(connection);
    return read;
}

}  // namespace xserver
