// The calls between a web control and the scripts of its page.
#include <climits>
#include <cmath>

#include "controls/WebControl.h"
#include "platform/text/Convert.h"

namespace {

VARIANT ToVariant(const web::Value& value) {
    if (const bool* flag = std::get_if<bool>(&value))
        return *flag;
    if (const double* number = std::get_if<double>(&value))
        return std::abs(*number) <= INT_MAX && *number == std::trunc(*number) ? VARIANT(value.Int()) : VARIANT(*number);
    if (const CString* given = std::get_if<CString>(&value))
        return text::GbkToUtf16(given->Str());
    const web::Values* list = std::get_if<web::Values>(&value);
    if (!list)
        return {};
    CString joined;
    for (size_t i = 0; i < list->size(); ++i)
        joined += (i ? "," : "") + (*list)[i].Text();
    return ToVariant(joined);
}

web::Value FromVariant(const VARIANT& value) {
    if (value.vt == VT_EMPTY || value.vt == VT_NULL || value.vt == VT_DISPATCH)
        return {};
    if (value.vt == VT_BSTR)
        return CString(text::Utf16ToGbk(value.text));
    return value.vt == VT_BOOL ? web::Value(value.number != 0) : web::Value(value.number);
}

// Every character is written as its number: no text can become code.
CString Literal(const web::Value& value) {
    if (!std::holds_alternative<CString>(value))
        return value.index() == 0 ? CString("null") : value.Text();
    CString literal;
    for (const char16_t unit : text::GbkToUtf16(value.Text().Str()))
        literal.AppendFormat("\\u%04x", static_cast<int>(unit));
    return "'" + literal + "'";
}

// The functions of whatever page a view shows.
class CPageScript final : public IDispatch {
public:
    explicit CPageScript(HWND view) : m_view(view) {}

    ULONG AddRef() override { return ++m_count; }
    ULONG Release() override {
        if (--m_count > 0)
            return m_count;
        delete this;
        return 0;
    }
    HRESULT GetIDOfName(const std::u16string& name, DISPID& id) override {
        const CString member = "window[" + Literal(CString(text::Utf16ToGbk(name))) + "]";
        VARIANT isThere;
        if (const HRESULT result = Evaluate(member + " !== undefined", isThere); FAILED(result))
            return result;
        id = static_cast<DISPID>(m_members.Add(member));
        return isThere.number != 0 ? S_OK : DISP_E_UNKNOWNNAME;
    }
    HRESULT Invoke(DISPID id, WORD flags, const DISPPARAMS& arguments, VARIANT& result) override {
        if (id < 0 || id >= m_members.GetSize())
            return DISP_E_MEMBERNOTFOUND;
        CString values;
        for (UINT i = arguments.cArgs; i > 0; --i)
            values += Literal(FromVariant(arguments.rgvarg[i - 1])) + (i > 1 ? "," : "");
        if (flags & DISPATCH_METHOD)
            return Evaluate(m_members[id] + "(" + values + ")", result);
        return Evaluate(flags & DISPATCH_PROPERTYGET ? m_members[id] : m_members[id] + " = " + values, result);
    }

private:
    HRESULT Evaluate(const CString& expression, VARIANT& result) const {
        const auto* view = DYNAMIC_DOWNCAST(CHtmlView, CWnd::FromHandlePermanent(m_view));
        web::HostedPage* page = view ? web::HostedPage::Of(view->GetPage()) : nullptr;
        if (!page)
            return E_UNEXPECTED;
        const auto answer =
            page->Evaluate("(() => { try { return [true, " + expression + "]; } catch { return [false, 0]; } })()");
        const web::Values* parts = answer ? std::get_if<web::Values>(&*answer) : nullptr;
        if (!parts || parts->size() != 2)
            return E_UNEXPECTED;
        result = ToVariant(parts->back());
        return parts->front().Int() ? S_OK : DISP_E_EXCEPTION;
    }

    const HWND m_view;
    CStringArray m_members;
    ULONG m_count = 0;
};

const char* TextOf(HRESULT result) {
    switch (result) {
        case DISP_E_UNKNOWNNAME:
            return "未知名称。";
        case DISP_E_EXCEPTION:
            return "发生意外。";
        default:
            return "FormatMessage Netive Error";
    }
}

}  // namespace

// --- The owner calls the page ---

BOOL CWebControl::Fail(const CString& cause) {
    m_lastError = "JSCall Error:\n" + cause;
    return FALSE;
}

BOOL CWebControl::GetJScript(CComPtr<IDispatch>& script) {
    if (!Page() || m_wanted.IsEmpty())
        return Fail("Failed to get HTML document COM object");
    script = new CPageScript(m_hWnd);
    return TRUE;
}

BOOL CWebControl::GetJScripts(CStringArray& texts) {
    texts.RemoveAll();
    const auto answer = Page() ? Page()->Evaluate("Array.from(document.scripts, one => one.text)") : std::nullopt;
    const web::Values* list = answer ? std::get_if<web::Values>(&*answer) : nullptr;
    if (!list)
        return FALSE;
    for (const web::Value& script : *list)
        texts.Add(script.Text());
    return TRUE;
}

BOOL CWebControl::CallJScript(const CString& function, const CStringArray& arguments, CComVariant* result) {
    CComPtr<IDispatch> script;
    if (!GetJScript(script))
        return FALSE;
    std::vector<VARIANT> values;
    for (INT_PTR i = arguments.GetUpperBound(); i >= 0; --i)
        values.push_back(ToVariant(arguments[i]));
    DISPID id = 0;
    VARIANT answer;
    HRESULT code = script->GetIDOfName(text::GbkToUtf16(function.Str()), id);
    if (code == E_UNEXPECTED)
        return Fail("Cannot GetScript");
    if (SUCCEEDED(code))
        code = script->Invoke(id, DISPATCH_METHOD, {values.data(), nullptr, UINT(values.size()), 0}, answer);
    if (FAILED(code))
        return Fail(TextOf(code));
    if (result)
        *result = answer;
    return TRUE;
}

// --- The page calls the owner: the member's name, then its arguments ---

web::Value CWebControl::OnCall(const CString&, const web::Values& arguments) {
    IDispatch* counted = nullptr;
    if (!m_site || arguments.empty() || FAILED(OnGetExternal(&counted)) || !counted)
        return {};
    // The view is not counted, and the call may end it.
    const CComPtr<IDispatch> held = CComPtr<IDispatch>::Adopt(counted == this ? nullptr : counted);
    std::vector<VARIANT> values;
    for (size_t i = arguments.size() - 1; i > 0; --i)
        values.push_back(ToVariant(arguments[i]));
    DISPID id = 0;
    VARIANT result;
    if (FAILED(counted->GetIDOfName(text::GbkToUtf16(arguments[0].Text().Str()), id)) ||
        FAILED(counted->Invoke(id, DISPATCH_METHOD, {values.data(), nullptr, UINT(values.size()), 0}, result)))
        return {};
    return FromVariant(result);
}

// --- Reading a script ---

CString CWebControl::GetNextToken(CString& source, const CString& delimiters, bool trim, bool anyOf) {
    const int at = anyOf ? source.FindOneOf(delimiters) : source.Find(delimiters);
    CString token = at < 0 ? source : source.Left(at);
    source = at < 0 ? CString() : source.Mid(at + 1);
    return trim ? token.Trim() : token;
}

CString CWebControl::ScanJScript(CString& code, CStringArray& params) {
    constexpr char c_blanks[] = " \n\r\t";
    params.RemoveAll();
    for (CString rest = code; !rest.IsEmpty();) {
        const CString token = GetNextToken(rest, c_blanks);
        if (token == "/*") {
            while (!rest.IsEmpty() && GetNextToken(rest, c_blanks) != "*/") {
            }
        }
        if (token != "function")
            continue;
        const CString name = GetNextToken(rest, "(", true);
        CString list = GetNextToken(rest, ")", true);
        for (CString param; !(param = GetNextToken(list, ",")).IsEmpty();)
            params.Add(param);
        code = rest;
        return name;
    }
    return {};
}
