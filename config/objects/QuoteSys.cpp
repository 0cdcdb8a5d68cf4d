/*
 * Answers questions about system settings, mostly attributes of elements below //QxSystem/ in the
 * shared document. Value, Text and Write add that prefix, and the public getters build on them or
 * look up the element themselves. Service checks go to the communication object, and the URL
 * manager is told to switch base on Reload. Results are not uniform: the welcome methods use 0 for
 * success and -1 for failure, while most other getters return 1 or 0.
 */
#include "config/objects/QuoteSys.h"

#include <cstdio>

#include "config/Communication.h"
#include "helpers/text/Elements.h"
#include "platform/text/Gbk.h"

namespace {

constexpr char c_system[] = "//QxSystem/";
constexpr char c_welcome[] = "//QxSystem/Welcome";
constexpr char c_tuc[] = "//QxSystem/TucConfig";
// Times are digits in the order hour, minute, second, millisecond: 9 * 10000000 + 2 * 100000 =
// 90200000.
constexpr int c_morning = 90200000;  // 09:02, when the file names no time

}  // namespace

CQxQuoteSys::CQxQuoteSys(CConfigBase* file, IQXInterfaceMng& manager)
    : CConfigObject(file), m_manager(manager), m_urls(manager.GetUrlMng()) {}

// In place: the other objects over this file go on using it.
void CQxQuoteSys::Reload() {
    // Saving comes first, because reloading would drop changes not yet in the file. If the save
    // fails, the document in memory is kept and not reloaded.
    if (m_file->Save())
        m_file->Reload();
    // Runs whether or not the document was reloaded.
    m_urls->SwitchToBackupBase();
}

int CQxQuoteSys::HasService(int id) {
    return m_manager.GetCommunication()->HasServerConfig(id);
}

// Stores the text even when it is empty; the result tells whether there was one.
int CQxQuoteSys::Given(CString* out, const CString& text) {
    *out = text;
    return !text.IsEmpty();
}

int CQxQuoteSys::Value(const char* element, const char* attribute, int absent) {
    // With "TucConfig" as element, the path becomes "//QxSystem/TucConfig". The last argument is
    // the answer when the file has no value.
    return m_file->GetInt(CString(c_system) + element, attribute, absent);
}

CString CQxQuoteSys::Text(const char* element, const char* attribute) {
    return m_file->GetString(CString(c_system) + element, attribute);
}

int CQxQuoteSys::Write(const char* element, const char* attribute, int value) {
    return m_file->SetInt(CString(c_system) + element, attribute, value);
}

int CQxQuoteSys::GetWelcome(int* notShow, int* notShowToday, int* fileCrc, int* date) {
    const TiXmlElement* welcome = m_file->FindNode(c_welcome);
    // On -1 the four out parameters are left as they were.
    if (!welcome)
        return -1;
    *notShow = IntOf(welcome, "NotShow");
    *notShowToday = IntOf(welcome, "NotShowToday");
    *fileCrc = IntOf(welcome, "FileCRC");
    *date = IntOf(welcome, "Date");
    return 0;
}

int CQxQuoteSys::SetWelcome(int notShowToday, int fileCrc, int date) {
    // Read before the user's element is created: a new one would be found first and has no NotShow
    // yet.
    const int notShow = IntOf(m_file->FindNode(c_welcome), "NotShow");
    TiXmlElement* welcome = m_file->GetOrCreateUserNode(c_welcome);
    if (!welcome)
        return -1;
    m_file->SetNodeInt(welcome, "NotShow", notShow);  // the user's element hides the one it was read from
    m_file->SetNodeInt(welcome, "NotShowToday", notShowToday);
    m_file->SetNodeInt(welcome, "FileCRC", fileCrc);
    m_file->SetNodeInt(welcome, "Date", date);
    return 0;
}

// Returns 1 when found, unlike GetWelcome, where success is 0.
int CQxQuoteSys::GetWelcomeSize(int size[2]) {
    const TiXmlElement* element = m_file->FindNode("//QxSystem/WelcomeSize");
    if (!element)
        return 0;
    size[0] = IntOf(element, "width");
    size[1] = IntOf(element, "height");
    return 1;
}

int CQxQuoteSys::GetHelpOnline(CString* url, CString* no, CString* name) {
    const TiXmlElement* element = m_file->FindNode("//QxSystem/HelpOnline");
    if (!element)
        return 0;
    *url = TextOf(element, "url");
    *no = TextOf(element, "no");
    *name = TextOf(element, "name");
    return 1;
}

int CQxQuoteSys::GetProductInfo(CString* url, CString* code) {
    const TiXmlElement* element = m_file->FindNode("//QxSystem/ProductInfo");
    if (!element)
        return 0;
    *url = TextOf(element, "url");
    *code = TextOf(element, "code");
    return 1;
}

int CQxQuoteSys::GetDeapInfo(CString* url, CString* code) {
    const TiXmlElement* element = m_file->FindNode("//QxSystem/DeapInfo");
    if (!element)
        return 0;
    *url = TextOf(element, "url");
    *code = TextOf(element, "code");
    return 1;
}

CString CQxQuoteSys::GetQuoteSourceDescription() {
    CString text = Text("QuoteSourceDescription", "name");
    // The file spells line breaks as the four characters \r\n with real backslashes; they become a
    // carriage return and a line feed.
    text.Replace("\\r\\n", "\r\n");
    return text;
}

int CQxQuoteSys::GetTucConfig(TucConfigInfo* out) {
    out->loginUrl = Api("LoginUrl").Str();
    out->authCodeLoginUrl = Api("AuthCodeLoginUrl").Str();
    out->findPwdUrl = Web("FindPwdUrl").Str();
    out->quoteTokenUrl = Api("QuoteTokenUrl").Str();
    out->authorityUrl = Api("AuthorityUrl").Str();
    // Without the section, product and the two account URLs keep what the caller had in them, and
    // the test below then looks at that product.
    if (m_file->FindNode(c_tuc)) {
        out->unused.clear();
        out->product = Text("TucConfig", "Product").Str();
        out->findAccUrl = Text("TucConfig", "FindAccUrl").Str();
        out->findAccCmpUrl = Text("TucConfig", "FindAccCmpUrl").Str();
    }
    return !out->loginUrl.empty() && !out->product.empty();
}

int CQxQuoteSys::GetFavorShare(CString* url, CString* product, CString* version) {
    *url = Text("TucConfig", "FavorShareUrl");
    *product = Text("TucConfig", "Product");
    *version = Text("TucConfig", "Version");
    // All three texts are needed; a missing one makes the result 0, though the others are still
    // stored.
    return !url->IsEmpty() && !product->IsEmpty() && !version->IsEmpty();
}

int CQxQuoteSys::GetF10Url(CString* out) {
    // The result tells that the section exists; the URL itself may be empty.
    if (!m_file->FindNode(c_tuc))
        return 0;
    *out = Text("TucConfig", "F10Url");
    return 1;
}

int CQxQuoteSys::GetTucTimes(int* heartTime, int* tokenTime) {
    if (!m_file->FindNode(c_tuc))
        return 0;
    *heartTime = Value("TucConfig", "HeartTime", 0);
    *tokenTime = Value("TucConfig", "TokenTime", 0);
    return 1;
}

int CQxQuoteSys::GetSilentRegisterUrl(int kind, CString* out) {
    // For a kind other than 1, out is not touched.
    return kind == 1 ? Given(out, Text("TucConfig", "slient_register_url")) : 0;
}

// A market is left out with its whole class, the top four bits.
int CQxQuoteSys::IsAutoPushSupported(int marketType) {
    for (const std::string& market : text::Split(Text("UnsupportAutopushMarket", "value").Str(), ",")) {
        // An entry "4096" is 0x1000, so it rules out 0x1100 and 0x1234 as well. Empty pieces are
        // skipped because atoi would turn them into 0 and rule out the class 0x0000.
        if (!market.empty() && (std::atoi(market.c_str()) & 0xF000) == (marketType & 0xF000))
            return 0;
    }
    return 1;
}

// The result is about the text, default included, not about the copy. With size 0 the buffer is
// not touched and the call just tells whether there is text.
int CQxQuoteSys::ReadToBuffer(const char* attribute, char* buffer, unsigned size, const char* defaultText) {
    const CString text = m_file->GetString("//WebUIConfig", attribute, defaultText);
    if (size > 0)
        text::Copy(buffer, size, text.Str());
    return !text.IsEmpty();
}

int CQxQuoteSys::GetResourceUiFolder(char* buffer, unsigned size, const char* defaultText) {
    return ReadToBuffer("resource_ui_folder", buffer, size, defaultText);
}

int CQxQuoteSys::GetLocalUiZipFile(char* buffer, unsigned size, const char* defaultText) {
    return ReadToBuffer("local_ui_zip_file", buffer, size, defaultText);
}

int CQxQuoteSys::GetResourceDllName(char* buffer, unsigned size, const char* defaultText) {
    return ReadToBuffer("resource_dll_name", buffer, size, defaultText);
}

bool CQxQuoteSys::GetInitFilterMarkets(char* buffer, unsigned size) {
    const CString text = Text("InitMarketFilter", "filter_market");
    // Asks for room for the whole text and its terminator, and copies nothing otherwise. An empty
    // filter still counts as success.
    if (!buffer || size < text.Str().size() + 1)
        return false;
    text::Copy(buffer, size, text.Str());
    return true;
}

// "9:00:00,15:30:05"
std::vector<int> CQxQuoteSys::GetReconnectDaily() {
    std::vector<int> times;
    for (const std::string& piece : text::Split(Text("ReconnectDaily", "value").Str(), ",")) {
        int hour, minute, second, length = 0;
        // %n is not counted in sscanf's result, hence 3. It stores how far the match got, which
        // must be the whole piece: "9:00:00x" stops at 7 of 8 characters and is dropped. "9:00:00"
        // gives 90000000 and "15:30:05" gives 153005000.
        if (std::sscanf(piece.c_str(), " %2d : %2d : %2d %n", &hour, &minute, &second, &length) == 3 &&
            length == static_cast<int>(piece.size()))
            times.push_back(hour * 10000000 + minute * 100000 + second * 1000);
    }
    // Also covers a text in which no piece was valid, so the caller always gets at least one time.
    if (times.empty())
        times.push_back(c_morning);
    return times;
}
