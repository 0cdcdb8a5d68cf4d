/*
 * Carries dragged text both ways between the program and the desktop. DragText queues a drag of
 * our own on the display thread and reports its effect through a callback; TakeDragEvent turns
 * Qt's drag events into calls of the one registered sink, whose answer becomes the drop action.
 * The text read when a drag enters is kept for the moves and the drop that follow.
 */
#include "platform/display/Dragging.h"

#include <QApplication>
#include <QCursor>
#include <QDrag>
#include <QDropEvent>
#include <QMimeData>

#include <atomic>

#include "platform/display/DisplayThread.h"
#include "platform/display/Keys.h"
#include "platform/display/NativeWindow.h"
#include "platform/display/Requests.h"
#include "platform/user/Numbers.h"

namespace display {
namespace {

// Effects pass between the program and Qt as plain numbers, which holds only while these values
// agree: 3 allows copy or move.
static_assert(Qt::CopyAction == 1 && Qt::MoveAction == 2 && Qt::LinkAction == 4);

std::atomic<DropSink> g_sink{nullptr};
std::string& g_text = *new std::string;  // asking the other program for it is slow: once a drag

// Qt keeps the end of its drag to itself.
void MakeUpRelease(WindowId window) {
    Input input;
    input.kind = Input::Release;
    input.window = window;
    input.screen = {QCursor::pos().x(), QCursor::pos().y()};
    input.button = MK_LBUTTON;
    SendInput(input);
}

}  // namespace

void SetDropSink(DropSink sink) {
    g_sink = sink;
}

// True means only that the drag is queued. On false `done` is never called; otherwise it runs on
// the display thread, after the made-up release.
bool DragText(WindowId from, const std::string& text, int allowed, std::function<void(int)> done) {
    return HasDisplay() && OnDisplay([=] {
               auto* const data = new QMimeData;
               data->setText(QString::fromStdString(text));
               auto* const drag = new QDrag(qApp);  // not the window's: that may go meanwhile
               drag->setMimeData(data);
               // Returns only when the drag is over. The mask keeps the three known bits: Qt's
               // TargetMoveAction, 0x8002, becomes 2.
               const int effect = drag->exec(Qt::DropActions(allowed), Qt::CopyAction) & 7;
               MakeUpRelease(from);
               done(effect);
           });
}

bool TakeDragEvent(WindowId window, QEvent& event) {
    const QEvent::Type type = event.type();
    const DropSink sink = g_sink;
    if (!sink || type < QEvent::DragEnter || type > QEvent::Drop)
        return false;
    // A leave event is no QDropEvent, so it must be dealt with before the cast below.
    if (type == QEvent::DragLeave) {
        sink({DragNews::Left, window, {}, 0, 0, {}});
        return true;
    }
    auto& drop = static_cast<QDropEvent&>(event);
    if (!drop.mimeData()->hasText())
        return false;
    if (type == QEvent::DragEnter)
        g_text = drop.mimeData()->text().toStdString();
    const QPoint screen = NativeWindow::Find(window)->mapToGlobal(drop.position().toPoint());
    const int effect = sink({type == QEvent::Drop ? DragNews::Dropped : DragNews::Over,
                             window,
                             {screen.x(), screen.y()},
                             FlagsFrom(drop.buttons(), drop.modifiers()),
                             static_cast<int>(drop.possibleActions().toInt() & 7),
                             g_text});
    // An effect of 0 is Qt's IgnoreAction, a refusal.
    drop.setDropAction(static_cast<Qt::DropAction>(effect));
    // Who refuses at the entrance hears no more of the drag, and the target may lie further in.
    drop.setAccepted(effect || type == QEvent::DragEnter);
    return true;
}

}  // namespace display
