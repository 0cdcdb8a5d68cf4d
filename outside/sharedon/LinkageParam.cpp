/*
 * Keeps key and value texts in the order in which their keys were first added, next to a target
 * text and two public numbers. Adding goes through one method that replaces the value of an equal
 * key, so keys stay unique and the linear search finds the one pair. Numbers and code identifiers
 * are stored as text and converted when read.
 */
#include "outside/sharedon/LinkageParam.h"

#include <algorithm>
#include <cstdlib>

CLinkageParam::CLinkageParam(int messageId, int flag) : m_nMsgId(messageId), m_nFlag(flag) {}

CLinkageParam::~CLinkageParam() = default;

CLinkageParam* CLinkageParam::Clone() {
    auto* copy = new CLinkageParam(*this);
    // The copy is a heap object that the caller receives as a raw pointer; the flag is the one
    // difference from the source.
    copy->m_nFlag = 1;
    return copy;
}

CString CLinkageParam::GetTarget() {
    return m_target;
}

BOOL CLinkageParam::HasTarget() {
    return !m_target.IsEmpty();
}

void CLinkageParam::SetTarget(const CString& layoutKey) {
    m_target = layoutKey;
}

void CLinkageParam::AddParam(const CString& key, const CString& value) {
    for (auto& [known, text] : m_params) {
        if (known == key) {
            text = value;
            return;
        }
    }
    m_params.emplace_back(key, value);
}

void CLinkageParam::addParamCodeID(const common::CodeID& code) {
    AddParam("code", code.toFullString());
}

CString CLinkageParam::GetString(const CString& key) const {
    const auto found =
        std::find_if(m_params.begin(), m_params.end(), [&](const auto& pair) { return pair.first == key; });
    return found == m_params.end() ? CString() : found->second;
}

int CLinkageParam::GetInt(const CString& key) const {
    // Text that does not begin with a number also gives 0, so 0 does not prove the key absent.
    return atoi(GetString(key));
}

common::CodeID CLinkageParam::GetCodeID() const {
    common::CodeID code;
    code.fromString(GetString("code").Str());
    return code;
}

// A position is the number of the next pair, counted from 1.
POSITION CLinkageParam::GetStartPosition() const {
    return m_params.empty() ? nullptr : reinterpret_cast<POSITION>(1);
}

void CLinkageParam::GetNextAssoc(POSITION& position, CString& key, CString& value) const {
    // With two pairs the position runs 1, 2, null. A null or too large position leaves key and
    // value untouched.
    const auto number = reinterpret_cast<size_t>(position);
    if (number == 0 || number > m_params.size()) {
        position = nullptr;
        return;
    }
    key = m_params[number - 1].first;
    value = m_params[number - 1].second;
    position = number < m_params.size() ? reinterpret_cast<POSITION>(number + 1) : nullptr;
}
