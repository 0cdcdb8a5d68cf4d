/*
 * Keeps the memos in one list and copies it to the settings after every change. Get loads the list
 * as soon as the settings can be found; Add, Replace and Remove change it and then call SaveMemos,
 * which writes it anew as a whole. The queries return places in the list, which are valid only
 * until the next change or load.
 */
#include "charts/analysis/memo/MemoStore.h"

#include <algorithm>
#include <cstdio>
#include <map>
#include <ranges>

#include "config/FindSettings.h"
#include "config/MemoData.h"
#include "marketdata/ICodePropertyMng.h"

namespace {

// The order in which the settings return the fields of one memo. SaveMemos writes the same order,
// with a running id in front.
enum Field { FIELD_ICON, FIELD_TIME, FIELD_CODE, FIELD_PRICE, FIELD_PROFIT, FIELD_TEXT, FIELD_MAIN, FIELD_COUNT };

// Parts that cannot be read keep their defaults: "2024-03-05" gives midnight of that day. The
// default is 2 January because, east of Greenwich, local midnight of the 1st lies before the time
// that CTime counts from.
CTime ParseTime(const CString& stored) {
    int year = 1970, month = 1, day = 2, hour = 0, minute = 0, second = 0;
    std::sscanf(stored, "%d-%d-%d %d:%d:%d", &year, &month, &day, &hour, &minute, &second);
    return {year, month, day, hour, minute, second};
}

template <class Test>
std::vector<size_t> PlacesOf(const std::vector<CMemoData>& memos, Test test) {
    std::vector<size_t> places;
    for (size_t place = 0; place < memos.size(); ++place) {
        if (test(memos[place]))
            places.push_back(place);
    }
    return places;
}

}  // namespace

// A string that cannot be parsed becomes the code as it is, so such memos can still be grouped and
// named.
common::CodeID CMemoData::Code() const {
    common::CodeID id;
    if (!id.fromString(code.Str()))
        id.code = code.Str();
    return id;
}

CString CMemoData::Name() const {
    const auto security = PropertyOf(Code());
    return security ? security->name : Code().code;
}

CMemoStore& CMemoStore::Get() {
    static CMemoStore store;
    // As long as no settings are found, each call looks for them again.
    if (!store.m_stored)
        store.LoadMemos(FindSettings(&IQXInterfaceMng::GetMemoData));
    return store;
}

void CMemoStore::LoadMemos(IQXMemoData* stored) {
    m_stored = stored;
    if (!stored)
        return;
    m_areMarksShown = stored->AreMarksShown();
    m_memos.clear();
    CStringArray fields;
    const int count = stored->GetMemoItems(&fields);
    for (int i = 0; i < count; ++i) {
        // All memos lie in one flat array, seven fields each: the price of the third memo (i = 2)
        // is at 2 * 7 + 3 = 17.
        const auto field = [&](Field wanted) -> const CString& { return fields[i * FIELD_COUNT + wanted]; };
        m_memos.push_back({std::atoi(field(FIELD_ICON)), ParseTime(field(FIELD_TIME)), field(FIELD_CODE),
                           std::atof(field(FIELD_PRICE)), std::atof(field(FIELD_PROFIT)), field(FIELD_TEXT),
                           !field(FIELD_MAIN).IsEmpty()});
    }
}

void CMemoStore::SaveMemos() const {
    if (!m_stored)
        return;
    // The ids are given anew from 0 each time. Memos are written grouped by security, so a list A,
    // B, A comes back as A, A, B after the next load.
    m_stored->ClearMemos();
    int id = 0;
    const std::vector<std::vector<size_t>> groups = BySecurity();
    for (const size_t place : std::views::join(groups)) {
        const CMemoData& memo = m_memos[place];
        CStringArray fields;
        for (const CString& field : std::initializer_list<CString>{
                 std::to_string(id++), std::to_string(memo.icon), memo.time.Format("%Y-%m-%d %H:%M:%S"), memo.code,
                 std::to_string(memo.price), std::to_string(memo.profit), memo.text, memo.isMain ? "V" : ""})
            fields.Add(field);
        m_stored->AddMemoItem(&fields);
    }
}

std::vector<size_t> CMemoStore::OfSecurity(const common::CodeID& wanted) const {
    return PlacesOf(m_memos, [&](const CMemoData& memo) { return memo.Code() == wanted; });
}

std::vector<size_t> CMemoStore::OfDay(int date) const {
    return PlacesOf(m_memos, [&](const CMemoData& memo) { return memo.Date() == date; });
}

std::vector<std::vector<size_t>> CMemoStore::BySecurity() const {
    std::vector<std::vector<size_t>> groups;
    std::map<common::CodeID, size_t> known;
    for (size_t place = 0; place < m_memos.size(); ++place) {
        // A new security gets the number of the group that is about to be added; a known one keeps
        // its own. Memos of A, B, A give the groups {0, 2} and {1}.
        const auto [group, isNew] = known.try_emplace(m_memos[place].Code(), groups.size());
        if (isNew)
            groups.emplace_back();
        groups[group->second].push_back(place);
    }
    return groups;
}

void CMemoStore::Add(const CMemoData& memo) {
    m_memos.push_back(memo);
    SaveMemos();
}

void CMemoStore::Replace(size_t place, const CMemoData& memo) {
    // at throws when the place is out of range, before anything is saved.
    m_memos.at(place) = memo;
    SaveMemos();
}

void CMemoStore::Remove(size_t place) {
    // The place must exist. All later memos move down by one, so places obtained before must be
    // asked for again.
    m_memos.erase(m_memos.begin() + place);
    SaveMemos();
}

void CMemoStore::ShowMarks(bool shown) {
    m_areMarksShown = shown;
    if (m_stored)
        m_stored->ShowMarks(shown);
}
