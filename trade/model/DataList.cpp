/*
 * Stores items by pointer, deletes them when they are removed, replaced or left at the list's end,
 * and deletes the list itself when its last reference is released. Searches and copies read
 * through the virtual GetAt, so in a typed list they pass over items of another family. The
 * virtual NewItem and CreateList decide which classes the copies get.
 */
#include "trade/model/DataList.h"

#include <stdexcept>
#include <utility>

namespace {

std::atomic<int> lastListId{0};

}  // namespace

CDataList::CDataList() : m_id(++lastListId) {}

CDataList::~CDataList() {
    CDataList::RemoveAll();
}

int CDataList::AddRef() {
    return ++m_references;
}

int CDataList::Release() {
    // Kept in a local, since no member may be read after the delete.
    const int left = --m_references;
    if (left <= 0)
        delete this;
    return left;
}

IDataList* CDataList::CreateList() const {
    return new CDataList;
}

IDataItem* CDataList::GetAt(int index) const {
    return Has(index) ? m_items[index] : nullptr;
}

IDataItem* CDataList::FindItem(const char* name, const CString& value) const {
    for (int i = 0; i < GetCount(); ++i) {
        if (IDataItem* item = GetAt(i); item && item->GetString(name).CompareNoCase(value) == 0)
            return item;
    }
    return nullptr;
}

IDataItem* CDataList::NewItem() const {
    return new CDataItem;
}

void CDataList::Add(IDataItem* item) {
    m_items.push_back(item);
}

void CDataList::InsertAt(int index, IDataItem* item) {
    if (index < 0)
        return;
    if (index > GetCount())
        m_items.resize(index);
    m_items.insert(m_items.begin() + index, item);
}

IDataItem* CDataList::SetAt(int index, IDataItem* item) {
    if (!Has(index))
        throw std::invalid_argument("the list has no such slot");
    // Putting the same item back must not delete it.
    if (m_items[index] != item)
        delete std::exchange(m_items[index], item);
    return item;
}

int CDataList::AppendList(IDataList* other, int copy) {
    // Taken once, before items are added, so that appending a list to itself ends. Empty slots
    // count in the result though they are not added.
    const int count = other ? other->GetCount() : 0;
    for (int i = 0; i < count; ++i) {
        IDataItem* item = other->GetAt(i);
        if (!item)
            continue;
        IDataItem* added = copy ? NewItem() : item;
        if (copy)
            item->CopyTo(added);
        Add(added);
    }
    return count;
}

IDataList* CDataList::Clone() const {
    IDataList* clone = CreateList();
    for (int i = 0; i < GetCount(); ++i) {
        const IDataItem* item = GetAt(i);
        if (!item)
            continue;
        IDataItem* copy = NewItem();
        // AddField keeps fields of one name apart, where SetString would merge them.
        for (int field = 0; field < item->GetFieldCount(); ++field)
            copy->AddField(item->GetNameAt(field), item->GetValueAt(field));
        clone->Add(copy);
    }
    return clone;
}

void CDataList::RemoveAt(int index) {
    if (!Has(index))
        return;
    delete m_items[index];
    m_items.erase(m_items.begin() + index);
}

void CDataList::RemoveAll() {
    for (IDataItem* item : std::exchange(m_items, {}))
        delete item;
}

void CDataList::KeepOnlyKeys(const char* name, const CString& keys) {
    // The commas let only whole keys match: 0001 is not found in ",600000,000001,".
    const CString wrapped = ',' + keys + ',';
    // Backwards, so that a removal shifts only slots already seen.
    for (int i = GetCount() - 1; i >= 0; --i) {
        if (const IDataItem* item = GetAt(i); item && wrapped.Find(',' + item->GetString(name) + ',') < 0)
            RemoveAt(i);
    }
}

void CDataList::DetachAt(int index) {
    // The pointer has to be fetched with GetAt before this call, or the item is lost.
    if (Has(index))
        m_items.erase(m_items.begin() + index);
}

void CDataList::DetachAll() {
    m_items.clear();
}
