#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <vector>

#include "trade/model/DataItem.h"

// Items in order, owned by the list. A slot can be empty. The list counts its holders and is never deleted by hand.
// No operation locks by itself: who shares a list with another thread brackets its use with Lock and Unlock.
class IDataList {
public:
    virtual int AddRef() = 0;
    virtual int Release() = 0;
    virtual int GetListId() const = 0;

    virtual int GetCount() const = 0;
    virtual IDataItem* GetAt(int index) const = 0;                                  // null outside
    virtual IDataItem* FindItem(const char* name, const CString& value) const = 0;  // in any letter case

    virtual IDataItem* NewItem() const = 0;  // of the list's class; the caller's until it is added
    virtual void Add(IDataItem* item) = 0;
    virtual void InsertAt(int index, IDataItem* item) = 0;     // past the end: empty slots between
    virtual IDataItem* SetAt(int index, IDataItem* item) = 0;  // outside: throws std::invalid_argument
    // Without `copy` both lists hold the same items afterwards: the other one must then detach them.
    virtual int AppendList(IDataList* other, int copy) = 0;
    virtual IDataList* Clone() const = 0;

    virtual void RemoveAt(int index) = 0;
    virtual void RemoveAll() = 0;
    virtual void KeepOnlyKeys(const char* name, const CString& keys) = 0;  // keys: "600000,000001"
    virtual void DetachAt(int index) = 0;                                  // the item is the caller's again
    virtual void DetachAll() = 0;

    virtual void Lock() = 0;
    virtual void Unlock() = 0;

protected:
    virtual ~IDataList() = default;
};

// Holds one reference of a list, or owns a request.
struct Releaser {
    template <class Object>
    void operator()(Object* object) const {
        object->Release();
    }
};
template <class Object>
using Held = std::unique_ptr<Object, Releaser>;

// A further reference of a list that somebody else holds.
template <class List>
Held<List> Share(List* list) {
    if (list)
        list->AddRef();
    return Held<List>(list);
}

class CDataList : public virtual IDataList {
public:
    CDataList();

    int AddRef() override;
    int Release() override;
    int GetListId() const override { return m_id; }

    int GetCount() const override { return static_cast<int>(m_items.size()); }
    IDataItem* GetAt(int index) const override;
    IDataItem* FindItem(const char* name, const CString& value) const override;

    IDataItem* NewItem() const override;
    void Add(IDataItem* item) override;
    void InsertAt(int index, IDataItem* item) override;
    IDataItem* SetAt(int index, IDataItem* item) override;
    int AppendList(IDataList* other, int copy) override;
    IDataList* Clone() const override;

    void RemoveAt(int index) override;
    void RemoveAll() override;
    void KeepOnlyKeys(const char* name, const CString& keys) override;
    void DetachAt(int index) override;
    void DetachAll() override;

    void Lock() override { m_lock.lock(); }
    void Unlock() override { m_lock.unlock(); }

protected:
    ~CDataList() override;
    virtual IDataList* CreateList() const;  // what a clone is made of

private:
    bool Has(int index) const { return index >= 0 && index < GetCount(); }

    std::vector<IDataItem*> m_items;
    std::recursive_mutex m_lock;
    const int m_id;
    std::atomic<int> m_references{1};
};

// A list of one family of items. An item of another family reads as an empty slot.
template <class Item>
class ITypedList : public virtual IDataList {
public:
    using ItemType = Item;

    Item* GetAt(int index) const override = 0;
    Item* NewItem() const override = 0;

    Item* AddNew() {
        Item* item = NewItem();
        Add(item);
        return item;
    }
    template <class Test>
    int IndexIf(Test test) const {
        for (int i = 0; i < GetCount(); ++i) {
            if (Item* item = GetAt(i); item && test(*item))
                return i;
        }
        return -1;
    }
    template <class Test>
    Item* FindIf(Test test) const {
        return GetAt(IndexIf(test));
    }
};

// The class behind a typed list. Its clone is a plain list of typed items.
template <class Face, class ItemClass>
class CTypedList : public CDataList, public Face {
public:
    using Item = typename Face::ItemType;

    Item* GetAt(int index) const override { return dynamic_cast<Item*>(CDataList::GetAt(index)); }
    Item* NewItem() const override { return new ItemClass; }
};

// The same, with clones of its own class.
template <class Face, class ItemClass>
class CSelfCloningList : public CTypedList<Face, ItemClass> {
protected:
    IDataList* CreateList() const override { return new CSelfCloningList; }
};
