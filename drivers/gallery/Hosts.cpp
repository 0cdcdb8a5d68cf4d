/*
 * Builds two gallery pages that try calls between the program and a script, one in a browser
 * control and one in a script engine. Both derive from CHostPage, which adds the button and the
 * answer box and is itself the object scripts call. The button leads through OnCommand to the
 * page's Act; answers and errors come back through Say. Each page object takes over a window it is
 * given and is deleted with that window.
 */
#include "drivers/gallery/Hosts.h"

#include "controls/ScriptHost.h"
#include "controls/WebControl.h"
#include "platform/mfc/Controls.h"
#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/text/Convert.h"

namespace {

constexpr DWORD c_child = WS_CHILD | WS_VISIBLE | WS_TABSTOP;

// A button and a place for answers below what is tried. To scripts it is an object with the method Say.
class CHostPage : public CWnd, public IDispatch {
public:
    // Counting has no effect: the window decides how long the object lives, so a script's Release
    // must not delete it.
    ULONG AddRef() override { return 1; }
    ULONG Release() override { return 1; }
    // The id is 1 whatever the name; the return value tells whether the name exists. With one
    // method, Invoke needs no look at the id.
    HRESULT GetIDOfName(const std::u16string& name, DISPID& id) override {
        id = 1;
        return name == u"Say" ? S_OK : DISP_E_UNKNOWNNAME;
    }
    HRESULT Invoke(DISPID, WORD flags, const DISPPARAMS& arguments, VARIANT& result) override {
        if (flags != DISPATCH_METHOD || arguments.cArgs != 1)
            return DISP_E_MEMBERNOTFOUND;
        Say(text::Utf16ToGbk(arguments.rgvarg[0].text));
        result = u"程序已收到";
        return S_OK;
    }

protected:
    // The button and the answer box lie below Stage, which ends at 220, so a derived page can fill
    // that area.
    CHostPage(HWND page, const char* action) {
        SubclassWindow(page);
        m_button.Create(action, c_child, CRect(8, 228, 108, 252), this, c_action);
        m_said.Create(c_child | WS_BORDER | WS_VSCROLL | ES_MULTILINE | ES_READONLY, CRect(8, 260, 552, 352), this, 0);
        m_button.SetFont(Font());
        m_said.SetFont(Font());
    }

    virtual void Act() = 0;
    static CFont* Font() { return CFont::FromHandle(static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT))); }
    static CRect Stage() { return {8, 8, 552, 220}; }
    // A line feed becomes two blanks, so that each message keeps to one line. The empty selection
    // at the end makes ReplaceSel append.
    void Say(CString line) {
        line.Replace("\n", "  ");
        m_said.SetSel(m_said.GetWindowTextLength(), m_said.GetWindowTextLength());
        m_said.ReplaceSel(line + "\r\n");
    }

private:
    static constexpr UINT c_action = 100;

    BOOL OnCommand(WPARAM command, LPARAM) override {
        // Compares the whole parameter: a click has notification code 0 in the high word, so just
        // the id 100 remains.
        if (command == c_action)
            Act();
        return TRUE;
    }
    // The last message of the window frees the object, which therefore has to be created with new.
    void PostNcDestroy() override { delete this; }

    CButton m_button;
    CEdit m_said;
};

// The first button sends a greeting to Say and hands the reply to Show; the second calls a
// function that does not exist, to raise a script error. Act calls the same Show from the
// program's side.
constexpr char c_page[] = R"html(<meta charset=gbk><body style="font:14px sans-serif;background:#fff">
<p><button onclick="external.Say('网页向程序问好').then(Show)">调用程序</button>
<button onclick="Missing()">脚本出错</button></p><p id=shown>尚无消息</p>
<script>function Show(text) { shown.textContent = text; return '网页已收到'; }</script>)html";

class CWebHostPage : public CHostPage, CWebControl::IWebControlConfig, CWebControl::IWebUIHandler {
public:
    explicit CWebHostPage(HWND page) : CHostPage(page, "调用网页") {
        const std::string file = paths::InstallationFolder() + "gallery.html";
        // Configuration, callback and hosts are set before the browser is created. If writing the
        // file or creating the browser fails, nothing is navigated.
        m_view.SetConfig(this);
        m_view.SetCallBack(static_cast<CWebControl::IWebUIHandler*>(this));
        m_view.SetTrustedHosts({web::c_localFiles});
        if (files::Write(file, c_page) && m_view.CreateBrowser(c_child | WS_BORDER, Stage(), this, 1))
            m_view.Navigate("file://" + file);
    }

private:
    void Act() override {
        VARIANT answer;
        const bool isAnswered = m_view.CallJScript("Show", &answer, 1, "程序向网页问好");
        Say(isAnswered ? CString(text::Utf16ToGbk(answer.text)) : m_view.GetLastError());
    }
    // The page hands itself out as the script's "external", which is how external.Say reaches
    // Invoke.
    HRESULT GetExternal(IDispatch** counted) override { return *counted = this, S_OK; }
    BOOL AllowMessageBox() override { return TRUE; }
    BOOL AllowContextMenu() override { return TRUE; }
    BOOL UseControlSite() override { return TRUE; }
    std::set<UINT> GetBlockedKeys() override { return {}; }
    std::set<UINT> GetBlockedCtrlKeys() override { return {}; }

    CWebControl m_view;
};

class CScriptHostPage : public CHostPage, IScriptHostNotify {
public:
    explicit CScriptHostPage(HWND page) : CHostPage(page, "运行") {
        m_script.Create(c_child | WS_BORDER | ES_MULTILINE | ES_WANTRETURN, Stage(), this, 1);
        m_script.SetFont(Font());
        // The sample shows both outcomes: the sum of 1 to 100 is reported as 5050, then Missing is
        // a name that GetIDOfName refuses.
        m_script.SetWindowText(
            "var sum = 0;\r\nfor (var i = 1; i <= 100; ++i) sum += i;\r\n"
            "client.Say('合计 ' + sum);\r\nclient.Missing();");
        m_host.RegNotifyObj(this);
        // Runs the sample at once; the edit must be filled and the notify object registered by
        // now.
        Act();
    }

private:
    void Act() override {
        CString script;
        m_script.GetWindowText(script);
        if (m_host.Initialize(paths::ProgramFile().c_str()))
            m_host.ExecuteScript(script);
        else
            Say("没有脚本引擎");
    }
    // Makes this page known to scripts as "client", the name the sample calls Say on.
    void OnInitialize() override { m_host.AddScriptDispatch(u"client", {}, this, SCRIPTITEM_ISVISIBLE); }
    void OnScriptError(int, const char* error) override { Say(error); }

    CEdit m_script;
    CScriptHostWrapper m_host;
};

}  // namespace

void WebHostPage(HWND page) {
    // No pointer is kept: the object belongs to the window and deletes itself in PostNcDestroy.
    new CWebHostPage(page);
}

void ScriptHostPage(HWND page) {
    new CScriptHostPage(page);
}
