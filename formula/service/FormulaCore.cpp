/*
 * Sets up and takes down the one formula service and answers the program's questions about
 * formulas. Changes come in through SendIndexNotify and are sent as a message to a hidden window,
 * which owns the CFormulaChanges; news for the rest of the program goes out through
 * AnnounceChange. Queries read the store directly, under its lock. Release leaves the store in
 * place, so queries go on while notices yield 0.
 */
#include "formula/service/FormulaCore.h"

#include <mutex>

#include "app/Linkage.h"
#include "app/MainWnd.h"
#include "config/Color.h"
#include "config/FindSettings.h"
#include "formula/model/FormulaText.h"
#include "formula/service/DynaInfoCache.h"
#include "outside/sharedon/LinkageParam.h"

namespace {

// Bits of GetAllIndexProperty besides the index types.
constexpr int BUILT_IN = 0x20;
constexpr int USERS_OWN = 0x40;
constexpr int LINE_COLORS = 23;  // of a scheme; then they begin anew
constexpr int INDEX_TYPES[] = {INDEX_TECHNICAL, INDEX_CONDITION, INDEX_TRADING, INDEX_COLOR_KLINE};

std::unique_ptr<CFormulaCore> g_core;

LineColors DefaultColors() {
    IQxColor* colors = FindSettings(&IQXInterfaceMng::GetColor);
    if (!colors)
        return nullptr;
    return [colors](int line) { return colors->GetColor((line - 1) % LINE_COLORS + 1); };
}

}  // namespace

CFormulaCore* GetFormulaCore() {
    static std::recursive_mutex lock;
    const std::lock_guard guard(lock);
    if (!g_core)
        g_core = std::make_unique<CFormulaCore>();
    return g_core.get();
}

CFormulaCore* FindFormulaCore() {
    return g_core.get();
}

void DeleteFormulaCore() {
    g_core.reset();
}

int SendIndexNotify(int kind, void* param) {
    return g_core ? g_core->Notify(kind, param) : 0;
}

CFormulaCore::CFormulaCore() : m_store(std::make_shared<CFormulaStore>()) {
    Initialize();
}

CFormulaCore::~CFormulaCore() {
    Release();
}

void CFormulaCore::Initialize() {
    // The constructor has called this already, so a later call finds m_file and does nothing.
    if (m_file)
        return;
    m_help = std::make_unique<CFunHelper>();
    m_specialNames = std::make_shared<CSpecialNames>();
    m_quotes = std::make_shared<CDynaInfoCache>(IQuoteWrapper::create());
    m_file = std::make_unique<CFormulaIndexFile>(*m_store);
    m_types = m_file->GetTypes();
    // Nobody has read a formula's name yet: who uses formulas asks for this service first.
    for (const auto& [oldName, formula] : m_file->GetRenamed())
        FollowInSettings(oldName, PropertyOf(*formula), CHANGE_NAME);
    // Made last, because CFormulaChanges keeps references to the store and the file.
    m_window = std::make_unique<CWndMsgCore>(std::make_unique<CFormulaChanges>(
        *m_store, *m_file, [this](const CIndexChangeInfo& change) { AnnounceChange(change); }));
    m_window->CreateHidden();
}

void CFormulaCore::Release() {
    // The window goes first, as its CFormulaChanges refers to m_file. The destructor comes here
    // again after an earlier call, so each step must bear being repeated.
    if (m_window)
        m_window->DestroyWindow();
    m_window.reset();
    m_file.reset();
    m_help.reset();
    m_quotes.reset();
}

int CFormulaCore::Notify(int kind, void* param) {
    const HWND window = m_window ? m_window->GetSafeHwnd() : nullptr;
    // SendMessage returns only when the window's thread has dealt with the notice, so param may
    // live on the caller's stack. A caller on another thread must not hold the store's lock
    // meanwhile: a rename takes it, and both would wait forever.
    return window ? static_cast<int>(
                        ::SendMessage(window, CWndMsgCore::WM_INDEX_NOTIFY, kind, reinterpret_cast<LPARAM>(param)))
                  : 0;
}

void CFormulaCore::AnnounceChange(const CIndexChangeInfo& change) {
    IMainWnd* mainWindow = MainWnd();
    if (!mainWindow)
        return;
    CLinkageParam param(LINKAGE_INDEX_CHANGED);
    // The message carries only a number, with which receivers fetch the change through
    // GetIndexChange while it is being sent. The pointer is to the caller's object and must not
    // outlast this call.
    m_announced = &change;
    mainWindow->SendLinkageMsg(LINKAGE_INDEX_CHANGED, &param, ++m_announcement, 0);
    m_announced = nullptr;
}

bool CFormulaCore::GetIndexChange(int number, CIndexChangeInfo* change) {
    if (!m_announced || number != m_announcement)
        return false;
    *change = *m_announced;
    return true;
}

// The result is a copy made under the lock, since the formula belongs to the store; an unknown
// name gives an empty property.
ExpPropery CFormulaCore::GetIndexProperty(const CString& name, int indexType) {
    const std::lock_guard lock(*m_store);
    const CIndexFormula* formula = m_store->FindReferred(name, indexType);
    return formula ? PropertyOf(*formula) : ExpPropery();
}

// Needs a bit for the index type and one for the origin: INDEX_TECHNICAL | USERS_OWN lists the
// user's own technical formulas, either bit alone nothing. The list is added to, and the result
// counts what it held before, too.
int CFormulaCore::GetAllIndexProperty(CArray<ExpPropery, const ExpPropery&>* out, int flags) {
    const std::lock_guard lock(*m_store);
    for (const int type : INDEX_TYPES) {
        for (int i = 0; (flags & type) && i < m_store->GetFormulaCount(type); ++i) {
            const CIndexFormula& formula = *m_store->GetFormulaAt(type, i);
            if (flags & (formula.IsSystem() ? BUILT_IN : USERS_OWN))
                out->Add(PropertyOf(formula));
        }
    }
    return static_cast<int>(out->GetSize());
}

CString CFormulaCore::GetIndexTitle(const CString& name, int indexType) {
    const std::lock_guard lock(*m_store);
    const CIndexFormula* formula = m_store->FindReferred(name, indexType);
    return formula ? formula->GetTitle() : name;
}

std::shared_ptr<IQuoteDataProvider> CFormulaCore::KeptBars() {
    std::shared_ptr<CKeptBars> kept = m_keptBars.lock();
    // Held weakly: calculators without a listener share one object, which goes with the last of
    // them. Once the quotes are released no new one is made, and the result can be null.
    if (!kept && m_quotes)
        m_keptBars = kept = std::make_shared<CKeptBars>(m_quotes);
    return kept;
}

IFormulaCalc* CFormulaCore::CreateFormulaCalc(IIndexNotify* listener) {
    CFormulaCalc::Services services;
    services.store = m_store;
    services.quotes = listener ? m_quotes : KeptBars();
    services.colors = DefaultColors();
    // Shares ownership of the names, so that a calculator may outlive the service.
    services.specialNames = [names = m_specialNames](const CString& name, int indexType) {
        return names->Find(name, indexType);
    };
    return new CFormulaCalc(listener, std::move(services));
}

void CFormulaCore::ReleaseFormulaCalc(IFormulaCalc* calc) {
    delete dynamic_cast<CFormulaCalc*>(calc);
}

std::vector<std::string> CFormulaCore::FilterIndexNames(const std::set<std::string>& names, int count, bool mainChart) {
    CArray<ExpPropery, const ExpPropery&> all;
    GetAllIndexProperty(&all, INDEX_TECHNICAL | BUILT_IN | USERS_OWN);
    std::vector<std::string> found;
    // The results come in the library's order, not in that of names.
    for (const ExpPropery& property : all) {
        if (static_cast<int>(found.size()) >= count)
            break;
        if (names.contains(property.name.Str()) &&
            (property.flags & (mainChart ? PROPERTY_MAIN_CHART : PROPERTY_SUB_CHART)))
            found.push_back(property.name.Str());
    }
    return found;
}
