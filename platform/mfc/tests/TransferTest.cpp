/*
 * Checks a drag from a data source to a drop target, the way of text over the clipboard, and the
 * paging of a property sheet, all with real windows. Fill and TextIn are the two ends of both
 * transfer tests: one offers text as CF_TEXT, the other reads it back. The drag test compares the
 * returned effect and the target's log; the sheet test steers a page that can refuse to be left.
 */
#include <gmock/gmock.h>

#include <cstring>

#include "platform/mfc/DataTransfer.h"
#include "platform/mfc/PropertySheet.h"
#include "platform/user/controls/tests/ControlHost.h"

namespace {

void Fill(COleDataSource& source, const std::string& text) {
    const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, text.size());
    std::memcpy(GlobalLock(block), text.data(), text.size());
    // From here the block belongs to the source, so nothing in this function frees it.
    source.CacheGlobalData(CF_TEXT, block);
}

std::string TextIn(const COleDataObject& data) {
    const HGLOBAL block = data.GetGlobalData(CF_TEXT);
    const std::string text = block ? static_cast<const char*>(GlobalLock(block)) : "";
    GlobalFree(block);
    return text;
}

// Takes drops on its right half.
struct Target : COleDropTarget {
    DROPEFFECT OnDragEnter(CWnd*, COleDataObject*, DWORD, CPoint) override { return log += "enter ", DROPEFFECT_NONE; }
    DROPEFFECT OnDragOver(CWnd*, COleDataObject*, DWORD, CPoint at) override {
        // x = 50 still refuses; the cases keep clear of the edge with 20 and 80.
        return at.x > 50 ? DROPEFFECT_MOVE : DROPEFFECT_NONE;
    }
    void OnDragLeave(CWnd*) override { log += "leave"; }
    BOOL OnDrop(CWnd*, COleDataObject* data, DROPEFFECT, CPoint) override { return log += TextIn(*data), TRUE; }
    std::string log;
};

TEST(DragAndDrop, EndsAsTheTargetAndTheUserSay) {
    // 7 allows copy (1), move (2) and link (4). The second row allows only a copy while the target
    // answers move, and the drop must still happen, as a copy.
    const struct {
        int x;
        bool escapes;
        DWORD allowed, effect;
        const char* log;
    } cases[] = {{80, false, 7, DROPEFFECT_MOVE, "enter 浦发"},
                 {80, false, DROPEFFECT_COPY, DROPEFFECT_COPY, "enter 浦发"},
                 {20, false, 7, DROPEFFECT_NONE, "enter leave"},
                 {80, true, 7, DROPEFFECT_NONE, "enter leave"}};
    for (const auto& one : cases) {
        ControlHost host;
        const TestWindow field(WS_CHILD | WS_VISIBLE, {200, 0, 300, 100}, host);
        Target target;
        ASSERT_TRUE(target.Register(CWnd::FromHandle(field)));
        COleDataSource source;
        Fill(source, "浦发");
        hand::Press(host, {10, 10});
        // DoDragDrop returns only when the drag is over, so the hand's steps are handed in before
        // it is called.
        hand::Meanwhile([&] {
            hand::MoveTo(field, {10, 10});
            hand::MoveTo(field, {one.x, 10});
            if (one.escapes)
                hand::Key(VK_ESCAPE);
            hand::Release(field, {one.x, 10});
        });
        EXPECT_EQ(source.DoDragDrop(one.allowed), one.effect);
        hand::Settle();
        EXPECT_EQ(target.log, one.log);
        EXPECT_FALSE(GetCapture());
    }
}

TEST(DataSource, GoesThroughTheClipboard) {
    auto* source = new COleDataSource;
    Fill(*source, "代码\t名称");
    source->SetClipboard();
    COleDataObject data;
    data.AttachClipboard();
    EXPECT_EQ(TextIn(data), "代码\t名称");
}

constexpr DialogTemplate c_page{"页", 0, 0, 100, 60, WS_CHILD};
const DialogResource c_first(ThisModule(), 61301, c_page), c_second(ThisModule(), 61302, c_page);

struct Page : CPropertyPage {
    using CPropertyPage::CPropertyPage;
    BOOL OnKillActive() override { return mayLeave; }
    bool mayLeave = false;
};

TEST(PropertySheet, AnswersItsMessagesWithoutBlocking) {
    Page first(61301), second(61302);
    CPropertySheet sheet("设置");
    sheet.AddPage(&first);
    ASSERT_TRUE(sheet.Create());
    sheet.AddPage(&second);
    // The first page is active and its mayLeave is still false, so the change of page is turned
    // down.
    EXPECT_FALSE(sheet.SendMessage(PSM_SETCURSELID, 0, 61302));
    first.mayLeave = true;
    EXPECT_TRUE(sheet.SendMessage(PSM_SETCURSELID, 0, 61302));
    EXPECT_EQ(sheet.SendMessage(PSM_GETCURRENTPAGEHWND), Address(second.m_hWnd));
    EXPECT_FALSE(first.IsWindowVisible());
    // The second page is active now and was never allowed to leave, so OK keeps the sheet open;
    // Cancel closes it all the same.
    sheet.PressButton(PSBTN_OK);
    EXPECT_TRUE(sheet.m_hWnd) << "the page refuses";
    sheet.PressButton(PSBTN_CANCEL);
    EXPECT_FALSE(sheet.m_hWnd);
}

}  // namespace
