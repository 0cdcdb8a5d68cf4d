#include <algorithm>

#include "config/objects/QuoteSys.h"
#include "helpers/text/Elements.h"

namespace {

constexpr char c_alterItems[] = "//Miscellany/AlterItem";
constexpr char c_alterResults[] = "//Miscellany/AlterResult";

HotKeyItem ReadHotKey(const TiXmlElement* item) {
    return {IntOf(item, "id"), IntOf(item, "code"), IntOf(item, "syscode"), IntOf(item, "wParam"),
            IntOf(item, "lParam")};
}

CString HotKeyPath(const char* element) {
    return CString("//QxSystem/") + element;
}

template <class Item>
int HandOut(const std::vector<std::unique_ptr<Item>>& items, CPtrArray* out) {
    out->RemoveAll();
    for (const auto& item : items)
        out->Add(item.get());
    return static_cast<int>(out->GetSize());
}

}  // namespace

// The user's keys, then the built-in ones for the functions that he left alone.
int CQxQuoteSys::HotKeys(HotKeyList& list, const char* element, CPtrArray* out) {
    if (list.empty()) {
        const CString path = HotKeyPath(element);
        for (TiXmlElement* parent : {m_file->FindNode(path, userLayer), m_file->FindBuiltInNode(path)}) {
            const size_t before = list.size();
            for (const TiXmlElement* item : ChildrenOf(parent, "Item")) {
                const HotKeyItem key = ReadHotKey(item);
                if (std::none_of(list.begin(), list.begin() + before, [&](auto& own) { return own->id == key.id; }))
                    list.push_back(std::make_unique<HotKeyItem>(key));
            }
        }
    }
    return out ? HandOut(list, out) : static_cast<int>(list.size());
}

int CQxQuoteSys::SetHotKey(HotKeyList& list, const char* element, const HotKeyItem* item) {
    HotKeys(list, element, nullptr);
    const auto known = std::ranges::find_if(list, [&](auto& own) { return item && own->id == item->id; });
    TiXmlElement* parent = known == list.end() ? nullptr : m_file->GetOrCreateUserNode(HotKeyPath(element));
    if (!parent)
        return -1;
    **known = *item;
    TiXmlElement* stored = ChildWith(parent, "id", std::to_string(item->id));
    if (!stored)
        stored = m_file->AddChild(parent, "Item");
    m_file->SetNodeInt(stored, "id", item->id);
    m_file->SetNodeInt(stored, "code", item->code);
    m_file->SetNodeInt(stored, "syscode", item->syscode);
    m_file->SetNodeInt(stored, "lParam", item->lParam);
    m_file->SetNodeInt(stored, "wParam", item->wParam);
    return 0;
}

int CQxQuoteSys::GetAlterItems(CPtrArray* out) {
    if (m_alterItems.empty()) {
        for (TiXmlElement* element : ChildrenOf(m_file->FindNode(c_alterItems, userLayer), "Item")) {
            auto item = std::make_unique<AlterItem>();
            item->name = TextOf(element, "name");
            item->category = IntOf(element, "category");
            item->exchange = IntOf(element, "exchange");
            item->code = TextOf(element, "code").Str();
            item->status = IntOf(element, "status");
            item->sound = IntOf(element, "sound");
            item->soundPath = TextOf(element, "soundPath");
            item->tip = IntOf(element, "tip");
            for (const TiXmlElement* condition : ChildrenOf(element, "Condition"))
                item->conditions.Add(TextOf(condition, "value"));
            m_alterItems.push_back(std::move(item));
        }
    }
    return HandOut(m_alterItems, out);
}

int CQxQuoteSys::SetAlterItems(const CPtrArray& items) {
    std::vector<std::unique_ptr<AlterItem>> copies;  // the caller may hand back our own records
    for (const void* item : items) {
        if (item)
            copies.push_back(std::make_unique<AlterItem>(*static_cast<const AlterItem*>(item)));
    }
    m_alterItems = std::move(copies);
    TiXmlElement* list = m_file->FirstOrNewChild(m_file->AddUserNode("//Miscellany"), "AlterItem");
    m_file->ClearChildren(list);
    for (const auto& item : m_alterItems) {
        TiXmlElement* element = m_file->AddChild(list, "Item");
        m_file->SetNodeString(element, "name", item->name);
        m_file->SetNodeInt(element, "category", item->category);
        m_file->SetNodeInt(element, "exchange", item->exchange);
        m_file->SetNodeString(element, "code", item->code.c_str());
        m_file->SetNodeInt(element, "status", item->status);
        m_file->SetNodeInt(element, "sound", item->sound);
        m_file->SetNodeString(element, "soundPath", item->soundPath);
        m_file->SetNodeInt(element, "tip", item->tip);
        for (const CString& condition : item->conditions)
            m_file->SetNodeString(m_file->AddChild(element, "Condition"), "value", condition);
    }
    return 1;
}

int CQxQuoteSys::GetAlterResults(CStringArray* out) {
    for (const TiXmlElement* item : ChildrenOf(m_file->FindNode(c_alterResults, userLayer), "Item"))
        out->Add(TextOf(item, "value"));
    return static_cast<int>(out->GetSize());
}

int CQxQuoteSys::SetAlterResults(const CStringArray& results) {
    TiXmlElement* list = m_file->FirstOrNewChild(m_file->AddUserNode("//Miscellany"), "AlterResult");
    m_file->ClearChildren(list);
    for (const CString& result : results)
        m_file->SetNodeString(m_file->AddChild(list, "Item"), "value", result);
    return 1;
}

int CQxQuoteSys::GetSelfStockImportItems(CPtrArray* out) {
    if (m_importItems.empty()) {
        for (int layer : {defaultLayer, installedLayer}) {
            for (const TiXmlElement* element : ChildrenOf(m_file->FindNode("//SelfStockImport", layer), "Item")) {
                const SelfStockImportItem item{IntOf(element, "id"), TextOf(element, "key"),
                                               TextOf(element, "program_name")};
                const bool known = std::ranges::any_of(m_importItems, [&](auto& other) {
                    return other->id == item.id && other->program_name == item.program_name;
                });
                if (!known)
                    m_importItems.push_back(std::make_unique<SelfStockImportItem>(item));
            }
        }
    }
    return HandOut(m_importItems, out);
}
