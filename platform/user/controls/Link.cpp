#include <vector>

#include "platform/text/Gbk.h"
#include "platform/user/FieldControls.h"
#include "platform/user/Looks.h"
#include "platform/user/controls/Control.h"

namespace controls {
namespace {

struct Piece {
    std::string text;
    int link;  // -1: plain text
    RECT rect;
};

// One line of text with links in it.
class Link : public Control {
public:
    using Control::Control;

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;

private:
    std::vector<Piece> Pieces() const;
    int LinkAt(POINT point) const;
    void Follow(UINT code, int link) const;
};

std::vector<Piece> Link::Pieces() const {
    const std::string all = Text(), lower = text::Lower(all);
    const Measure dc(*this);
    std::vector<Piece> pieces;
    const auto add = [&](const std::string& text, int link) {
        const LONG left = pieces.empty() ? 0 : pieces.back().rect.right;
        pieces.push_back({text, link, {left, 0, left + dc.Width(text), dc.LineHeight() + 1}});
    };
    size_t at = 0;
    for (int link = 0;; ++link) {
        const size_t open = lower.find("<a", at), start = lower.find('>', open), close = lower.find("</a>", start);
        if (close == std::string::npos)
            break;
        add(all.substr(at, open - at), -1);
        add(all.substr(start + 1, close - start - 1), link);
        at = close + 4;
    }
    add(all.substr(at), -1);
    return pieces;
}

int Link::LinkAt(POINT point) const {
    for (const Piece& piece : Pieces()) {
        if (PtInRect(&piece.rect, point))
            return piece.link;
    }
    return -1;
}

void Link::Follow(UINT code, int link) const {
    NMLINK notice{{}, link};
    if (link >= 0)
        SendNotice(code, notice.hdr);
}

LRESULT Link::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_SETCURSOR: {
            POINT at;
            GetCursorPos(&at);
            ScreenToClient(m_window, &at);
            SetCursor(LoadCursor(nullptr, LinkAt(at) >= 0 ? IDC_HAND : IDC_ARROW));
            return TRUE;
        }
        case WM_LBUTTONUP:
            Follow(NM_CLICK, LinkAt(PointOf(lParam)));
            return 0;
        case WM_GETDLGCODE:
            return wParam == VK_RETURN ? DLGC_WANTMESSAGE : 0;
        case WM_KEYDOWN:
            if (wParam == VK_RETURN && Pieces().size() > 1)
                Follow(NM_RETURN, 0);
            return 0;
        default:
            return Control::Handle(message, wParam, lParam);
    }
}

void Link::Paint(HDC dc) {
    const RECT client = Client();
    FillRect(dc, &client, AskColors(dc, WM_CTLCOLORSTATIC));
    const COLORREF plain = GetTextColor(dc),
                   linked = IsEnabled() ? GetFieldColors().accent : GetSysColor(COLOR_GRAYTEXT);
    for (const auto& [text, link, rect] : Pieces()) {
        SetTextColor(dc, link < 0 ? plain : linked);
        DrawLabel(dc, text, rect, DT_SINGLELINE | DT_NOPREFIX, IsEnabled());
        if (link >= 0)
            FillColor(dc, {rect.left, rect.bottom - 1, rect.right, rect.bottom}, linked);
    }
}

}  // namespace
}  // namespace controls

void user::RegisterLink() {
    controls::Register<controls::Link>(WC_LINK);
}
