#include <gmock/gmock.h>

#include "BuildFolders.h"
#include "controls/DispatchHelper.h"
#include "controls/ScriptHost.h"
#include "controls/WebControl.h"
#include "controls/tests/Host.h"
#include "outside/sharedon/tests/StandIn.h"
#include "platform/testing/PrintGbk.h"
#include "platform/text/Convert.h"

namespace {

using testing::HasSubstr;

// The method Join and the property Price.
template <class Base>
struct Client : Base {
    ULONG AddRef() override { return ++references; }
    ULONG Release() override { return --references; }
    HRESULT GetIDOfName(const std::u16string& name, DISPID& id) override {
        id = name == u"Join" ? 1 : name == u"Price" ? 2 : 0;
        return id ? S_OK : DISP_E_UNKNOWNNAME;
    }
    HRESULT Invoke(DISPID id, WORD flags, const DISPPARAMS& arguments, VARIANT& result) override {
        if (id == 2)
            return result = price = arguments.cArgs ? arguments.rgvarg[0] : price, S_OK;
        if (flags != DISPATCH_METHOD)
            return DISP_E_MEMBERNOTFOUND;
        if (arguments.cArgs != 2)
            return E_FAIL;
        return result = joined = arguments.rgvarg[1].text + arguments.rgvarg[0].text, S_OK;
    }

    int references = 0;
    VARIANT price = 1.5;
    std::u16string joined;
};

struct ScriptHost : testing::Test, IScriptHostNotify {
    ScriptHost() { host.RegNotifyObj(this); }
    bool Start() { return host.Initialize(VELMORA_SOURCE_DIR "/CMakeLists.txt"); }
    void OnInitialize() override { host.AddScriptDispatch(u"client", {}, &client, flags); }
    void OnScriptError(int, const char* text) override { error = text; }

    Client<IDispatch> client;
    DWORD flags = SCRIPTITEM_ISVISIBLE;
    std::string error;
    CScriptHostWrapper host;
};

TEST_F(ScriptHost, AScriptAndTheProgramCallEachOther) {
    EXPECT_FALSE(host.Initialize("/nowhere/types"));
    ASSERT_TRUE(Start());
    ASSERT_TRUE(
        host.ExecuteScript("client.Price *= 2; var n = 4; function F(a, b) { return client.Join(a, '運' + b + n); }"));
    EXPECT_EQ(client.price.number, 3);
    const auto global = CComPtr<IDispatch>::Adopt(host.GetScriptDispatch());
    DispatchHelper helper(global);
    const VARIANT five = 5;
    EXPECT_TRUE(helper.SetProperty(u"n", &five));
    helper.CreateParameters(2);
    EXPECT_TRUE(helper.AddParameter(1, u"first") && helper.AddParameter(0, 7));
    EXPECT_FALSE(helper.AddParameter(2, 0));
    DISPID id;
    VARIANT result;
    EXPECT_FALSE(helper.GetDispid(u"G", &id));
    ASSERT_TRUE(helper.GetDispid(u"F", &id) && helper.InvokeEx(id, &result));
    EXPECT_EQ(result.text, u"first運75");

    flags |= SCRIPTITEM_GLOBALMEMBERS;
    ASSERT_TRUE(Start());
    EXPECT_FALSE(helper.Invoke(id));  // of the engine before
    EXPECT_TRUE(host.ExecuteScript("Price = Join('a', 'b');")) << error;
    EXPECT_EQ(client.price.text, u"ab");
    host.Finalize();
    EXPECT_EQ(client.references, 0);
}

TEST_F(ScriptHost, ErrorsComeBackWithTheirLine) {
    ASSERT_TRUE(Start());
    const std::pair<const char*, const char*> cases[] = {
        {"var a;\nmissing();", "Source:ReferenceError\nLine:1\nDescription:missing is not defined"},
        {"\n\nvar = ;", "Source:SyntaxError\nLine:2\n"},
        {"\n\n\nclient.Join();", "Line:3\nDescription:Join failed"},
        {"client.Missing();", "Line:0\nDescription:Property 'Missing' of object [object] is"},
        {"\nthrow '错';", "Line:1\nDescription:错"}};
    for (const auto& [script, told] : cases) {
        error.clear();
        EXPECT_FALSE(host.ExecuteScript(script)) << script;
        EXPECT_THAT(error, HasSubstr(told));
    }
    ASSERT_TRUE(host.ExecuteScript("function F() {\n\n null.x; }"));
    const auto global = CComPtr<IDispatch>::Adopt(host.GetScriptDispatch());
    DispatchHelper helper(global);
    DISPID id;
    EXPECT_TRUE(helper.GetDispid(u"F", &id) && !helper.Invoke(id));
    EXPECT_THAT(error, HasSubstr("Line:2\n"));
}

struct View : Client<CWebControl> {
    using CWebControl::m_headerProvider;
};

struct WebHost : Host,
                 CWebControl::IWebControlConfig,
                 CWebControl::IWebEvent,
                 CWebControl::IWebShowUI,
                 IWebHeaderProvider {
    WebHost() {
        view.SetConfig(this);
        view.SetCallBack(static_cast<IWebEvent*>(this));
        view.SetCallBack(static_cast<IWebShowUI*>(this));
        view.ModifyFlag(CWebControl::WebFlagExternalDispatch, 0);
        view.SetTrustedHosts({"127.0.0.1"});
        view.CreateBrowser(c_child, CRect(0, 0, 600, 300), &window, 1);
    }
    static bool Until(const std::function<bool()>& done) { return hand::WaitUntil(done, 30000); }
    bool Shows(const char* path) {
        return Until([&] { return shown.Str().ends_with(path); });
    }
    bool Open(const char* path, const char* host = "127.0.0.1") {
        shown.Empty();
        view.Navigate(server.Address(path, host));
        return Shows(path);
    }
    CString Run(const char* script) {
        VARIANT result;
        return view.CallJScript("Run", &result, 1, script) ? CString(text::Utf16ToGbk(result.text))
                                                           : view.GetLastError();
    }

    static StandInWebServer::Answer Serve(const WebRequest& request) {
        if (request.path == "/moved")
            return {"", "302 Found\r\nLocation: /there"};
        if (request.path == "/gone")
            return {"", "404 Not Found"};
        const std::string token = request.headers.contains("x-token") ? request.headers.at("x-token") : "";
        return {"<meta charset=utf-8><script>function Run(text) { return String(eval(text)); } got = '" +
                    request.method + " " + request.body + " " + token +
                    "';</script><input id=field><form method=post action=/order><input name=code value=600000></form>"
                    "<a href=/new target=_blank style='position:fixed;left:0;top:200px'>a new window</a>",
                "200 OK\r\nContent-Type: text/html"};
    }

    void OnDocumentComplete(LPCTSTR url) override { shown = url; }
    void OnDownloadBegin() override { isBusy = true; }
    void OnDownloadComplete() override { isBusy = false; }
    void OnBeforeNavigate2(LPCTSTR url, DWORD, LPCTSTR, CByteArray& data, LPCTSTR, BOOL* cancel) override {
        posted.assign(data.begin(), data.end());
        *cancel = CString(url).Find("forbidden") >= 0;
        refused += *cancel;
    }
    void OnNavigateError(LPCTSTR, LPCTSTR, DWORD code, BOOL*) override { status = code; }
    HRESULT ShowMessage(HWND, LPCTSTR text, LPCTSTR, DWORD, LRESULT*) override {
        hand::Settle();  // as a box does
        return message = text, S_OK;
    }
    BOOL AllowMessageBox() override { return FALSE; }
    BOOL AllowContextMenu() override { return FALSE; }
    BOOL UseControlSite() override { return TRUE; }
    std::set<UINT> GetBlockedKeys() override { return {'B'}; }
    std::set<UINT> GetBlockedCtrlKeys() override { return {}; }
    CString GetHeaders(CString) override { return "X-Token: 7\r\n"; }
    BOOL CheckHeaders(CString, CString) override { return FALSE; }  // never content
    void OnNavigate(CString) override {}

    StandInWebServer server{[](const WebRequest& request) { return Serve(request); }};
    CString shown, message;
    std::string posted;
    int refused = 0;
    bool isBusy = false;
    DWORD status = 0;
    View view;
};

TEST_F(WebHost, APageAndTheClientCallEachOther) {
    EXPECT_EQ(Run("1"), "JSCall Error:\nFailed to get HTML document COM object");
    ASSERT_TRUE(Open("/first"));
    EXPECT_EQ(Run("'運\\'' + \"');\""), "運'');");
    EXPECT_THAT(Run("missing()").Str(), HasSubstr("JSCall Error:\n"));
    EXPECT_FALSE(view.CallJScript("Missing", nullptr, 0));
    Run("external.Join('甲', '乙').then(alert)");
    EXPECT_TRUE(Until([&] { return message == "甲乙"; }));
    Run("alert('甲'); alert('乙')");
    EXPECT_TRUE(Until([&] { return message == "乙"; })) << "the last one comes last";
    EXPECT_EQ(Run("confirm('?')"), "false");

    bool isShown = false;
    hand::Meanwhile([&] {
        isShown = hand::WaitForText("提示", 30000) != nullptr;
        hand::Key(VK_RETURN);
    });
    Run("setTimeout('missing()')");
    EXPECT_TRUE(Until([&] { return isShown; }));
    hand::Settle();

    ASSERT_TRUE(Open("/foreign", "localhost"));
    EXPECT_EQ(Run("typeof external.Join + typeof velmoraExternal"), "undefinedundefined");
    Run("prompt('velmora:call', JSON.stringify([1, 'velmoraExternal', 'Join', 'x', 'y'])); alert('done')");
    EXPECT_TRUE(Until([&] { return message == "done"; }));
    EXPECT_EQ(view.joined, u"甲乙");
}

TEST_F(WebHost, TheOwnerSteersNavigationAndAFormKeepsItsData) {
    view.m_headerProvider = this;
    view.Navigate(server.Address("/moved"));
    ASSERT_TRUE(Shows("/there"));
    EXPECT_EQ(Run("got"), "GET  7");
    Run("location = '/forbidden'");
    ASSERT_TRUE(Until([&] { return refused == 1; }));
    EXPECT_EQ(Run("location.pathname"), "/there");
    Run("document.forms[0].requestSubmit()");
    ASSERT_TRUE(Shows("/order"));
    EXPECT_EQ(posted, "code=600000");
    EXPECT_EQ(Run("got"), "POST code=600000 7");
    EXPECT_EQ(status, 0u);
    view.Navigate(server.Address("/gone"));
    EXPECT_TRUE(Until([&] { return status == 404 && !isBusy; }));
}

TEST_F(WebHost, BlockedKeysNeverArriveAndNewWindowsOpenInPlace) {
    ASSERT_TRUE(Open("/first"));
    const HWND page = view.GetPage()->Window();
    ASSERT_TRUE(Until([&] {  // a new page drops input until its first picture
        hand::Click(page, {30, 18});
        hand::Type("ba");
        return !Run("field.value").IsEmpty();
    }));
    EXPECT_EQ(Run("/^a+$/i.test(field.value)"), "true");
    hand::Click(page, {20, 208});
    EXPECT_TRUE(Shows("/new"));
}

TEST(WebScripts, AFunctionIsFoundBehindAComment) {
    CString code = "/* function no() */ function add(a, b) { }";
    CStringArray params;
    EXPECT_EQ(CWebControl::ScanJScript(code, params), "add");
    EXPECT_THAT(std::vector(params.begin(), params.end()), testing::ElementsAre("a", " b"));
    EXPECT_EQ(CWebControl::ScanJScript(code, params), "");
    EXPECT_EQ(code, " { }");
}

}  // namespace
