/*
 * Keeps settings in three XML layers: built-in defaults, the installed file and the user's own
 * file. Reading asks the user's layer first, then the installed one, then the defaults, and stops
 * at the first that answers. Changes go into the user's document, which gets copies of the
 * built-in elements it needs, and Save writes that document alone. Load comes before all else, as
 * it sets the paths and guarantees a root element when the user's file is missing or damaged.
 */
#include "config/core/ConfigBase.h"

#include <set>
#include <utility>

#include "config/core/Services.h"
#include "lang/Lexicana.h"
#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/user/Message.h"

namespace {

// Every settings document has this root element.
constexpr char c_emptyDocument[] = "<?xml version=\"1.0\" encoding=\"GB2312\"?>\n<root>\n</root>";

CString WithoutExtension(const CString& path) {
    return path.Left(path.GetLength() - static_cast<int>(paths::Extension(path.Str()).size()));
}

CString UserPath(int resource, const CString& installedPath) {
    if (!installedPath.IsEmpty())
        return WithoutExtension(installedPath) + "User.xml";
    if (!resource)
        return "";
    ILexicana* language = LanguageService();
    return "system/lmrconfig/" + WithoutExtension(language ? language->GetString(resource) : "") + "User.xml";
}

// "//a/b" becomes "//a", and "//a" becomes empty because its last slash is at index 1. The
// trimming turns "//a//b" into "//a" as well.
CString WithoutLastStep(const CString& path) {
    const int slash = path.ReverseFind('/');
    return slash < 2 ? CString() : path.Left(slash).TrimRight('/');
}

// Objects with a save pending. The set has no lock, so SaveSoon, the timer and the destructors
// belong on one thread.
std::set<CConfigBase*> g_waiting;

void CALLBACK SaveWaiting(HWND, UINT, UINT_PTR timer, DWORD) {
    // A Windows timer repeats until it is killed.
    KillTimer(nullptr, timer);
    // The set is emptied before saving, so a SaveSoon made meanwhile starts a new timer.
    for (CConfigBase* file : std::exchange(g_waiting, {}))
        file->Save();
}

}  // namespace

CConfigBase::~CConfigBase() {
    // Otherwise the timer would call Save on a destroyed object.
    g_waiting.erase(this);
    Save();
}

void CConfigBase::SaveSoon() {
    // One timer serves all waiting objects. It has no window, so it fires from the message loop of
    // the calling thread, which must have one.
    if (g_waiting.empty())
        SetTimer(nullptr, 0, 0, SaveWaiting);
    g_waiting.insert(this);
}

int CConfigBase::Load(int resource, const CString& installedPath, const CString& userPath, int compressed,
                      bool secret) {
    m_loaded = 1;
    m_compressed = compressed;
    m_secret = secret;
    // Kept as passed, even when empty, so that Reload can repeat the same call.
    m_resource = resource;
    m_installedPath = installedPath;
    m_userPath = userPath;

    int result = 0;
    if (resource) {
        result = m_default.LoadFromResource(resource, 1) || m_default.LoadFromResource(resource);
        // Without an installed file the resource fills both built-in layers.
        if (installedPath.IsEmpty())
            result = m_installed.LoadFromResource(resource, 1) || m_installed.LoadFromResource(resource);
    }
    if (!installedPath.IsEmpty())
        result = m_installed.ReadFile(installedPath);
    const CString ownPath = userPath.IsEmpty() ? UserPath(resource, installedPath) : userPath;
    // No user path means no user layer, and the result tells whether the built-in part was read.
    // With a user path it is 1 in any case.
    if (ownPath.IsEmpty())
        return result;
    LoadUserFile(ownPath);
    return 1;
}

void CConfigBase::LoadExchanged(const CString& path) {
    m_loaded = 1;
    // Fills the user's layer alone; an unreadable file leaves an empty root, below which nodes can
    // still be added.
    if (!m_user.ReadFile(path))
        m_user.LoadFromText(c_emptyDocument);
}

int CConfigBase::StoreExchanged(const CString& path) {
    m_user.SetModified(0);
    return files::Write(path.Str(), m_user.FileContent(1));
}

int CConfigBase::Reload() {
    for (CMyXmlDocument* document : {&m_default, &m_installed, &m_user}) {
        // Unsaved changes are dropped here, and a layer whose source is gone stays empty instead
        // of keeping old values.
        document->LoadFromText("");
        document->SetModified(0);
    }
    return Load(m_resource, m_installedPath, m_userPath, m_compressed, m_secret);
}

void CConfigBase::ReloadUserFile() {
    // The document's value is its file path; without one there is nothing to read again.
    if (const CString path = m_user.ValueStr(); !path.IsEmpty()) {
        m_user.SetModified(0);
        LoadUserFile(path);
    }
}

void CConfigBase::ReadAhead(const CString& userPath, int compressed) {
    // The next LoadUserFile uses this result once without comparing paths, so the path must be the
    // one that Load will arrive at.
    m_isReadAhead = m_user.LoadFromFile(userPath, compressed);
}

void CConfigBase::LoadUserFile(const CString& path) {
    if (std::exchange(m_isReadAhead, false) || m_user.LoadFromFile(path, m_compressed, m_secret))
        return;
    if (files::Exists(path.Str())) {
        // A damaged file is kept under another name before defaults take its place; a file that
        // doesn't exist yet passes without a message.
        const std::string kept = files::SetAside(path.Str());
        g_logger.Error("用户配置文件损坏，已恢复默认设置：%s 原文件保留为：%s", path, kept);
    }
    m_user.LoadFromText(c_emptyDocument);
    // Save without a path writes to this one.
    m_user.SetValue(path.Str());
}

int CConfigBase::Save(const CString& path) {
    // This holds for an explicit path too: with nothing changed, no file is written there.
    if (!m_user.IsModified())
        return 1;
    return m_user.SaveToFile(path.IsEmpty() ? CString(m_user.ValueStr()) : path, m_compressed, m_secret);
}

CMyXmlDocument& CConfigBase::Document(int layer) {
    // Anything but the two built-in layers, including anyLayer, means the user's document.
    return layer == defaultLayer ? m_default : layer == installedLayer ? m_installed : m_user;
}

template <class Ask>
void CConfigBase::AskLayers(int layer, Ask ask) {
    // With a named layer there is no fallback, and the answer of ask doesn't matter.
    if (layer != anyLayer) {
        ask(Document(layer));
        return;
    }
    for (CMyXmlDocument* document : {&m_user, &m_installed, &m_default}) {
        if (ask(*document))
            return;
    }
}

TiXmlElement* CConfigBase::FindNode(const CString& path, int layer) {
    return FindNodeByAttr(path, "", "", layer);
}

TiXmlElement* CConfigBase::FindNodeByAttr(const CString& path, const char* name, const char* value, int layer) {
    TiXmlNode* found = nullptr;
    AskLayers(layer, [&](CMyXmlDocument& document) {
        return (found = document.FindNodeByAttr(path, name, value)) != nullptr;
    });
    return found ? found->ToElement() : nullptr;
}

TiXmlElement* CConfigBase::FindNodeByInt(const CString& path, const char* name, int value, int layer) {
    return FindNodeByAttr(path, name, std::to_string(value).c_str(), layer);
}

TiXmlElement* CConfigBase::FindNodeByDouble(const CString& path, const char* name, double value, int layer) {
    // Compared as text with six decimals, 0.5 as "0.500000", which is the form SetDouble stores.
    return FindNodeByAttr(path, name, text::FormatText("%f", {value}).c_str(), layer);
}

TiXmlElement* CConfigBase::FindBuiltInNode(const CString& path, const char* name, const char* value) {
    // Passes over the user's layer, so callers see what stands without any change of the user.
    TiXmlElement* installed = FindNodeByAttr(path, name, value, installedLayer);
    return installed ? installed : FindNodeByAttr(path, name, value, defaultLayer);
}

TiXmlElement* CConfigBase::GetRootNode(int layer) {
    TiXmlNode* root = Document(layer).GetRootNode();
    return root ? root->ToElement() : nullptr;
}

int CConfigBase::SetContextNode(TiXmlNode* node, int layer) {
    return Document(layer).SetContextNode(node);
}

int CConfigBase::SetContextByPath(const CString& path, const char* name, const char* value, int layer) {
    // Name a definite layer: with anyLayer the node may come from a built-in document, while the
    // context set is that of the user's.
    return SetContextNode(FindNodeByAttr(path, name, value, layer), layer);
}

TiXmlElement* CConfigBase::GetOrCreateUserNode(const CString& path, const char* name, const char* value) {
    if (TiXmlElement* own = FindNodeByAttr(path, name, value, userLayer))
        return own;
    const TiXmlElement* source = FindBuiltInNode(path, name, value);
    // An element with this attribute value is new; any built-in one on the same path then shows
    // the tag and the ancestors. Without such a model the answer is null.
    if (!source)
        source = FindBuiltInNode(path);
    if (!source || !m_user.RootElement())
        return nullptr;
    // Copies the tag and the identifying attribute only; other values stay in the built-in layers.
    auto created = std::make_unique<TiXmlElement>(source->Value());
    if (*name)
        created->SetAttribute(name, value);
    TiXmlElement* element = created.get();
    Attach(std::move(created), path, source);
    return element;
}

// Hangs the element below the user's copies of the source's ancestors and makes those that he lacks.
void CConfigBase::Attach(std::unique_ptr<TiXmlElement> element, CString path, const TiXmlNode* source) {
    const std::lock_guard lock(m_user.Lock());
    // Climbs until just below the source's root. For "//a/b" it looks for the user's "//a" and
    // hangs b there; if he has none, it copies a with its attributes, puts b inside and hangs a
    // below his root.
    for (const TiXmlNode* above = source->Parent(); above && above->Parent() && above->Parent()->ToElement();
         above = above->Parent()) {
        path = WithoutLastStep(path);
        if (TiXmlElement* own = FindNode(path, userLayer)) {
            // The tree owns the element from here on, so the caller's plain pointer stays good.
            own->LinkEndChild(element.release());
            m_user.SetModified();
            return;
        }
        auto copy = std::make_unique<TiXmlElement>(above->Value());
        for (auto* at = above->ToElement()->FirstAttribute(); at; at = at->Next())
            copy->SetAttribute(at->Name(), at->Value());
        copy->LinkEndChild(element.release());
        element = std::move(copy);
    }
    m_user.RootElement()->LinkEndChild(element.release());
    m_user.SetModified();
}

TiXmlElement* CConfigBase::AddUserNode(const CString& path, const char* name, const char* value) {
    if (path.IsEmpty() || !m_user.RootElement())
        return nullptr;
    if (TiXmlElement* own = FindNodeByAttr(path, name, value, userLayer))
        return own;
    // Dropping the two slashes leaves the tag name, so the path must have a single step: "//Item"
    // makes "Item". Unlike GetOrCreateUserNode it needs no built-in model.
    TiXmlElement* created = AddChild(m_user.RootElement(), path.Mid(2));
    if (*name)
        created->SetAttribute(name, value);
    return created;
}

int CConfigBase::RemoveUserNode(const CString& path, const char* name, const char* value) {
    // Built-in nodes stay, so a search through all layers may find one of them afterwards.
    return RemoveNode(FindNodeByAttr(path, name, value, userLayer));
}

// The parent must belong to the user's document, since that is the one locked and marked as
// changed.
TiXmlElement* CConfigBase::AddChild(TiXmlNode* parent, const char* name) {
    const std::lock_guard lock(m_user.Lock());
    m_user.SetModified();
    return parent->LinkEndChild(new TiXmlElement(name))->ToElement();
}

TiXmlElement* CConfigBase::AddCopy(TiXmlNode* parent, const TiXmlNode& node) {
    const std::lock_guard lock(m_user.Lock());
    m_user.SetModified();
    // Inserts a clone; the node passed in stays the caller's.
    return parent->InsertEndChild(node)->ToElement();
}

TiXmlElement* CConfigBase::FirstOrNewChild(TiXmlNode* parent, const char* name) {
    TiXmlElement* child = parent->FirstChildElement(name);
    return child ? child : AddChild(parent, name);
}

void CConfigBase::ClearChildren(TiXmlNode* node) {
    const std::lock_guard lock(m_user.Lock());
    // Deletes the children, and pointers to them become invalid; the node's own attributes remain.
    node->Clear();
    m_user.SetModified();
}

int CConfigBase::RemoveNode(TiXmlNode* node) {
    if (!node || !node->Parent())
        return 0;
    // Fetched before the removal, which destroys the node. The change is marked in the node's own
    // document, whichever layer that is.
    auto* document = static_cast<CMyXmlDocument*>(node->GetDocument());
    const std::lock_guard lock(document->Lock());
    node->Parent()->RemoveChild(node);
    document->SetModified();
    return 1;
}

int CConfigBase::SetNodeInt(TiXmlNode* node, const char* attribute, int number) {
    return m_user.SetNodeInt(node, attribute, number);
}

int CConfigBase::SetNodeDouble(TiXmlNode* node, const char* attribute, double number) {
    return m_user.SetNodeDouble(node, attribute, number);
}

int CConfigBase::SetNodeString(TiXmlNode* node, const char* attribute, const char* text) {
    return m_user.SetNodeString(node, attribute, text);
}

int CConfigBase::SetNodeText(TiXmlNode* node, const char* text) {
    return m_user.SetNodeText(node, text);
}

CString CConfigBase::GetText(const CString& path, const char* name, const char* value, int layer) {
    CString text;
    AskLayers(layer, [&](CMyXmlDocument& document) {
        text = document.GetText(path, name, value);
        // An empty text counts as no answer, so an empty entry of the user doesn't hide a built-in
        // text.
        return !text.IsEmpty();
    });
    return text;
}

int CConfigBase::SetText(const CString& path, const char* text, const char* name, const char* value) {
    if (m_user.SetText(path, text, name, value))
        return 1;
    // When the user's document can't take the text directly, it goes below the element named by
    // the path without its last step: for "//a/x" that is a.
    TiXmlElement* element = GetOrCreateUserNode(WithoutLastStep(path), name, value);
    if (!element || !*text)
        return 0;
    const std::lock_guard lock(m_user.Lock());
    element->LinkEndChild(new TiXmlText(text));
    m_user.SetModified();
    return 1;
}

int CConfigBase::GetInt(const CString& path, const char* attribute, int absent, const char* name, const char* value,
                        int layer) {
    // Stays at this value when no layer answers.
    int number = absent;
    AskLayers(layer,
              [&](CMyXmlDocument& document) { return document.GetInt(&number, path, attribute, absent, name, value); });
    return number;
}

double CConfigBase::GetDouble(const CString& path, const char* attribute, double absent, const char* name,
                              const char* value, int layer) {
    double number = absent;
    AskLayers(layer, [&](CMyXmlDocument& document) {
        return document.GetDouble(&number, path, attribute, absent, name, value);
    });
    return number;
}

CString CConfigBase::GetString(const CString& path, const char* attribute, const char* absent, const char* name,
                               const char* value, int layer) {
    CString text = absent;
    AskLayers(layer, [&](CMyXmlDocument& document) {
        return document.GetString(&text, path, attribute, absent, name, value);
    });
    return text;
}

int CConfigBase::SetInt(const CString& path, const char* attribute, int number, const char* name, const char* value) {
    return SetString(path, attribute, std::to_string(number).c_str(), name, value);
}

int CConfigBase::SetDouble(const CString& path, const char* attribute, double number, const char* name,
                           const char* value) {
    // Digits beyond the sixth decimal are lost: 0.1234567 is stored as 0.123457.
    return SetString(path, attribute, text::FormatText("%f", {number}).c_str(), name, value);
}

int CConfigBase::SetString(const CString& path, const char* attribute, const char* text, const char* name,
                           const char* value) {
    if (!attribute || !*attribute)
        return 0;
    TiXmlElement* own = FindNodeByAttr(path, name, value, userLayer);
    // The user's copy is made just when a built-in node matches the attribute as well. A wholly
    // new node has to be made first, as with AddUserNode.
    if (!own && FindBuiltInNode(path, name, value))
        own = GetOrCreateUserNode(path, name, value);
    return SetNodeString(own, attribute, text);
}
