#pragma once

#include <algorithm>
#include <functional>
#include <list>
#include <map>
#include <type_traits>
#include <vector>

#include "platform/Types.h"
#include "platform/text/CString.h"

// The class library's containers over those of the standard library. Header only. An index that does not exist
// throws std::out_of_range. All of them can be copied and walked with range-for.

class CObject;

template <class T, class Arg = const T&>
class CArray {
    static_assert(!std::is_same_v<T, bool>, "use BOOL: bits have no address");

public:
    INT_PTR GetSize() const { return static_cast<INT_PTR>(m_items.size()); }
    INT_PTR GetCount() const { return GetSize(); }
    INT_PTR GetUpperBound() const { return GetSize() - 1; }
    bool IsEmpty() const { return m_items.empty(); }
    void SetSize(INT_PTR size, INT_PTR /*growBy*/ = -1) { m_items.resize(max<INT_PTR>(size, 0)); }
    void FreeExtra() { m_items.shrink_to_fit(); }
    void RemoveAll() { m_items.clear(); }

    T& operator[](INT_PTR index) { return m_items.at(index); }
    const T& operator[](INT_PTR index) const { return m_items.at(index); }
    T& GetAt(INT_PTR index) { return m_items.at(index); }
    const T& GetAt(INT_PTR index) const { return m_items.at(index); }
    T& ElementAt(INT_PTR index) { return m_items.at(index); }
    void SetAt(INT_PTR index, Arg item) { m_items.at(index) = item; }
    void SetAtGrow(INT_PTR index, Arg item) {
        T copy = item;  // `item` may lie in this array
        if (index >= GetSize())
            SetSize(index + 1);
        m_items.at(index) = std::move(copy);
    }
    T* GetData() { return m_items.data(); }
    const T* GetData() const { return m_items.data(); }

    INT_PTR Add(Arg item) {
        m_items.push_back(item);
        return GetUpperBound();
    }
    INT_PTR Append(const CArray& other) {  // the index of the first one added
        const INT_PTR first = GetSize();
        const std::vector<T> copy = other.m_items;
        m_items.insert(m_items.end(), copy.begin(), copy.end());
        return first;
    }
    void Copy(const CArray& other) { m_items = other.m_items; }
    // Behind the end the gap is filled with empty items.
    void InsertAt(INT_PTR index, Arg item, INT_PTR count = 1) {
        const T copy = item;
        if (index > GetSize())
            SetSize(index);
        m_items.insert(m_items.begin() + max<INT_PTR>(index, 0), max<INT_PTR>(count, 0), copy);
    }
    void InsertAt(INT_PTR index, const CArray* other) {
        const std::vector<T> copy = other->m_items;
        if (index > GetSize())
            SetSize(index);
        m_items.insert(m_items.begin() + max<INT_PTR>(index, 0), copy.begin(), copy.end());
    }
    void RemoveAt(INT_PTR index, INT_PTR count = 1) {
        if (index < 0 || index >= GetSize() || count <= 0)
            return;
        m_items.erase(m_items.begin() + index, m_items.begin() + min(index + count, GetSize()));
    }

    auto begin() { return m_items.begin(); }
    auto end() { return m_items.end(); }
    auto begin() const { return m_items.begin(); }
    auto end() const { return m_items.end(); }

private:
    std::vector<T> m_items;
};

template <class T, class Arg = const T&>
class CList {
    struct Node;
    using Nodes = std::list<Node>;
    struct Node {
        T value;
        typename Nodes::iterator self;
    };

public:
    CList() = default;
    CList(const CList& other) { AddTail(&other); }
    CList& operator=(const CList& other) {
        if (this != &other) {
            RemoveAll();
            AddTail(&other);
        }
        return *this;
    }

    INT_PTR GetCount() const { return static_cast<INT_PTR>(m_nodes.size()); }
    INT_PTR GetSize() const { return GetCount(); }
    bool IsEmpty() const { return m_nodes.empty(); }
    void RemoveAll() { m_nodes.clear(); }

    T& GetHead() { return m_nodes.front().value; }
    const T& GetHead() const { return m_nodes.front().value; }
    T& GetTail() { return m_nodes.back().value; }
    const T& GetTail() const { return m_nodes.back().value; }
    T RemoveHead() { return Take(m_nodes.begin()); }
    T RemoveTail() { return Take(std::prev(m_nodes.end())); }
    POSITION AddHead(Arg value) { return Insert(m_nodes.begin(), value); }
    POSITION AddTail(Arg value) { return Insert(m_nodes.end(), value); }
    void AddTail(const CList* other) {
        size_t left = other->m_nodes.size();
        for (auto node = other->m_nodes.begin(); left > 0; ++node, --left)
            Insert(m_nodes.end(), node->value);
    }

    POSITION GetHeadPosition() const { return IsEmpty() ? nullptr : Position(m_nodes.front()); }
    POSITION GetTailPosition() const { return IsEmpty() ? nullptr : Position(m_nodes.back()); }
    T& GetNext(POSITION& position) { return Step(position, true).value; }
    const T& GetNext(POSITION& position) const { return Step(position, true).value; }
    T& GetPrev(POSITION& position) { return Step(position, false).value; }
    const T& GetPrev(POSITION& position) const { return Step(position, false).value; }
    T& GetAt(POSITION position) { return At(position).value; }
    const T& GetAt(POSITION position) const { return At(position).value; }
    void SetAt(POSITION position, Arg value) { At(position).value = value; }
    void RemoveAt(POSITION position) { m_nodes.erase(At(position).self); }
    POSITION InsertBefore(POSITION position, Arg value) {
        return Insert(position ? At(position).self : m_nodes.begin(), value);
    }
    POSITION InsertAfter(POSITION position, Arg value) {
        return Insert(position ? std::next(At(position).self) : m_nodes.end(), value);
    }

    POSITION Find(Arg value, POSITION after = nullptr) const {
        auto node = after ? std::next(typename Nodes::const_iterator(At(after).self)) : m_nodes.begin();
        for (; node != m_nodes.end(); ++node) {
            if (node->value == value)
                return Position(*node);
        }
        return nullptr;
    }
    POSITION FindIndex(INT_PTR index) const {
        return index < 0 || index >= GetCount() ? nullptr : Position(*std::next(m_nodes.begin(), index));
    }

private:
    static Node& At(POSITION position) { return *reinterpret_cast<Node*>(position); }
    static POSITION Position(const Node& node) { return reinterpret_cast<POSITION>(const_cast<Node*>(&node)); }

    Node& Step(POSITION& position, bool forward) const {
        Node& node = At(position);
        typename Nodes::const_iterator place = node.self;
        if (forward)
            position = ++place == m_nodes.end() ? nullptr : Position(*place);
        else
            position = place == m_nodes.begin() ? nullptr : Position(*--place);
        return node;
    }
    POSITION Insert(typename Nodes::iterator before, const T& value) {
        auto node = m_nodes.insert(before, Node{value, {}});
        node->self = node;
        return Position(*node);
    }
    T Take(typename Nodes::iterator node) {
        T value = std::move(node->value);
        m_nodes.erase(node);
        return value;
    }

    Nodes m_nodes;
};

// Walks in the order of the keys. During a walk the pair just answered may be removed, no other one.
template <class Key, class KeyArg = const Key&, class Value = Key, class ValueArg = const Value&>
class CMap {
public:
    INT_PTR GetCount() const { return static_cast<INT_PTR>(m_pairs.size()); }
    INT_PTR GetSize() const { return GetCount(); }
    bool IsEmpty() const { return m_pairs.empty(); }
    void InitHashTable(UINT, BOOL = TRUE) {}

    BOOL Lookup(KeyArg key, Value& value) const {
        const auto found = m_pairs.find(key);
        if (found == m_pairs.end())
            return FALSE;
        value = found->second;
        return TRUE;
    }
    Value& operator[](KeyArg key) { return m_pairs[Key(key)]; }
    void SetAt(KeyArg key, ValueArg value) { m_pairs.insert_or_assign(Key(key), value); }
    BOOL RemoveKey(KeyArg key) {
        const auto found = m_pairs.find(key);
        if (found == m_pairs.end())
            return FALSE;
        m_pairs.erase(found);
        return TRUE;
    }
    void RemoveAll() { m_pairs.clear(); }

    POSITION GetStartPosition() const { return Position(m_pairs.begin()); }
    void GetNextAssoc(POSITION& position, Key& key, Value& value) const {
        const auto& pair = *reinterpret_cast<const typename Pairs::value_type*>(position);
        key = pair.first;
        value = pair.second;
        position = Position(m_pairs.upper_bound(pair.first));
    }

    auto begin() { return m_pairs.begin(); }
    auto end() { return m_pairs.end(); }
    auto begin() const { return m_pairs.begin(); }
    auto end() const { return m_pairs.end(); }

private:
    using Pairs = std::map<Key, Value, std::less<>>;

    POSITION Position(typename Pairs::const_iterator place) const {
        if (place == m_pairs.end())
            return nullptr;
        return reinterpret_cast<POSITION>(const_cast<typename Pairs::value_type*>(&*place));
    }

    Pairs m_pairs;
};

using CStringArray = CArray<CString>;
using CUIntArray = CArray<UINT, UINT>;
using CDWordArray = CArray<DWORD, DWORD>;
using CWordArray = CArray<WORD, WORD>;
using CByteArray = CArray<BYTE, BYTE>;
using CPtrArray = CArray<void*, void*>;
using CObArray = CArray<CObject*, CObject*>;

using CStringList = CList<CString>;
using CPtrList = CList<void*, void*>;
using CObList = CList<CObject*, CObject*>;

using CMapStringToString = CMap<CString, LPCTSTR, CString, LPCTSTR>;
using CMapStringToPtr = CMap<CString, LPCTSTR, void*, void*>;
using CMapStringToOb = CMap<CString, LPCTSTR, CObject*, CObject*>;
using CMapWordToPtr = CMap<WORD, WORD, void*, void*>;
using CMapWordToOb = CMap<WORD, WORD, CObject*, CObject*>;
using CMapPtrToPtr = CMap<void*, void*, void*, void*>;
using CMapPtrToWord = CMap<void*, void*, WORD, WORD>;

// The typed forms hold pointers of their own type; the first parameter only tells the kind of container.
template <class Base, class Pointer>
class CTypedPtrArray : public CArray<Pointer, Pointer> {};

template <class Base, class Pointer>
class CTypedPtrList : public CList<Pointer, Pointer> {};

template <class Base, class Key, class Pointer>
class CTypedPtrMap : public CMap<Key, const Key&, Pointer, Pointer> {};
template <class Base, class Pointer>
class CTypedPtrMap<Base, LPCTSTR, Pointer> : public CMap<CString, LPCTSTR, Pointer, Pointer> {};
