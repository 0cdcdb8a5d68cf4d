/*
 * Gives the layout host a real plug-in to load. GetEntityInstance creates a child window by name,
 * and Init then connects it to the host's linkage. Whatever arrives goes through Say into the
 * window's text, where OnPaint finds it again and where it can be read from outside.
 */
#include "app/MainWnd.h"
#include "outside/sharedon/LinkageParam.h"
#include "platform/mfc/Mfc.h"

// A small module with three windows: each paints its name, its size and the last message that it got, and its text is
// that message. A click sends linkage 5000 with the window's name. "WndRefusing" does not start.
class CShape : public CWnd, public IBizWindow {
public:
    explicit CShape(const CString& name) : m_name(name) {}

    HWND GetHwnd() override { return m_hWnd; }
    ILayoutPanel* GetLayoutPanel() override { return m_panel; }
    // Has to run before any click, since m_host is set here. The refusing window registers and
    // shows its text like the others before it returns false.
    int Init(IMainWnd* mainWnd, ILayoutPanel* panel, IQXParam* param) override {
        m_mainWnd = mainWnd;
        m_panel = panel;
        m_host = panel->GetLayoutWindow();
        m_host->RegisterLinkage(5000, this);
        m_host->RegisterHotKey(0, 0, param->GetInt("wait", 1000), this);
        Say("init " + param->GetString("text", "") + param->GetXmlData());
        return m_name != "WndRefusing";
    }

protected:
    // MFC calls this last when a window is destroyed, so the object frees itself and its holder
    // must not delete it after that.
    void PostNcDestroy() override { delete this; }

    void Say(const CString& text) {
        SetWindowText(text);
        Invalidate();
    }

    afx_msg LRESULT OnLayout(WPARAM what, LPARAM value) {
        CString text;
        text.Format("layout %d %d", static_cast<int>(what), static_cast<int>(value));
        Say(text);
        return 0;
    }
    afx_msg LRESULT OnLinkage(WPARAM wParam, LPARAM value) {
        auto* bag = reinterpret_cast<CLinkageParam*>(wParam);
        CString text;
        text.Format("linkage %s %d", bag->GetString("from"), static_cast<int>(value));
        Say(text);
        // A flag of 1 hands the bag over to the receiver; otherwise it stays the sender's. The
        // text is formatted first, because it reads from the bag.
        if (bag->m_nFlag == 1)
            delete bag;
        return 0;
    }
    afx_msg void OnLButtonDown(UINT, CPoint) {
        // The bag lives on the stack and is gone after this handler, so the host cannot keep the
        // pointer for a posted message.
        CLinkageParam bag(5000);
        bag.AddParam("from", m_name);
        m_host->SendLinkageMsg(5000, &bag, 7, 1);
    }
    afx_msg void OnRButtonDown(UINT, CPoint) { m_host->ResizeHost(0, 60); }
    afx_msg void OnPaint() {
        CPaintDC dc(this);
        CRect area;
        GetClientRect(&area);
        CString text, last;
        GetWindowText(last);
        text.Format("%s %d x %d\n%s", m_name, area.Width(), area.Height(), last);
        // The length of the name picks the blue part, which tells the windows apart: WndThird 60,
        // WndSecond 100, WndOne 140, WndRefusing 180.
        dc.FillSolidRect(&area, RGB(30, 40, 60 + 40 * (m_name.GetLength() % 4)));
        dc.SetTextColor(RGB(255, 255, 255));
        // Without DT_SINGLELINE the line break in the text takes effect.
        dc.DrawText(text, &area, DT_CENTER);
    }
    DECLARE_MESSAGE_MAP()

private:
    const CString m_name;
    IMainWnd* m_mainWnd = nullptr;
    ILayoutPanel* m_panel = nullptr;
    ILayoutWindow* m_host = nullptr;
};

BEGIN_MESSAGE_MAP(CShape, CWnd)
ON_MESSAGE(WM_LAYOUT_NOTIFY, OnLayout)
ON_MESSAGE(WM_LINKAGE_NOTIFY, OnLinkage)
ON_WM_LBUTTONDOWN()
ON_WM_RBUTTONDOWN()
ON_WM_PAINT()
END_MESSAGE_MAP()

extern "C" __attribute__((visibility("default"))) IBizWindow* GetEntityInstance(const char* name, HWND parent) {
    // An unknown name yields null before any window is created.
    const CString wanted = name;
    if (wanted != "WndOne" && wanted != "WndSecond" && wanted != "WndThird" && wanted != "WndRefusing")
        return nullptr;
    auto* shape = new CShape(wanted);
    if (shape->CreateEx(0, nullptr, name, WS_CHILD | WS_VISIBLE, CRect(), CWnd::FromHandle(parent), 0))
        return shape;
    delete shape;
    return nullptr;
}
