#include "marketdata/userdata/SelfBlockStore.h"

#include <algorithm>
#include <cstring>

#include "marketdata/userdata/StockOrder.h"
#include "platform/text/Gbk.h"
#include "platform/text/Language.h"

using common::CodeID;
using common::Result;

constexpr char c_forbidden[] = "<>/|\\:\"*?,";

static Result noSuchGroup() {
    return {false, text::InUsersCharacters("找不到指定分组！").Str()};
}

Result groupIsFull() {
    return {false,
            text::InUsersCharacters("当前已经达到自选股最大数量，没有添加成功的代码请添加到其他自选股中。").Str()};
}

bool SelfGroup::contains(const CodeID& code) const {
    return std::find(codes.begin(), codes.end(), code) != codes.end();
}

static void dropDoubles(std::vector<CodeID>& codes) {
    std::vector<CodeID> single;
    for (CodeID& code : codes) {
        if (!code.code.empty() && std::find(single.begin(), single.end(), code) == single.end())
            single.push_back(std::move(code));
    }
    codes = std::move(single);
}

bool SelfBlockStore::replace(std::vector<SelfGroup> groups, int limit) {
    for (SelfGroup& group : groups)
        dropDoubles(group.codes);
    std::stable_partition(groups.begin(), groups.end(),
                          [](const SelfGroup& group) { return group.name == c_defaultGroup; });
    if (limit > 0)
        m_limit = limit;
    if (groups == m_groups)
        return false;
    m_groups = std::move(groups);
    return true;
}

const SelfGroup* SelfBlockStore::find(const std::string& name) const {
    if (name.empty() || name == c_defaultGroup)
        return m_groups.empty() ? nullptr : &m_groups.front();
    const auto found =
        std::find_if(m_groups.begin(), m_groups.end(), [&](const SelfGroup& group) { return group.name == name; });
    return found == m_groups.end() ? nullptr : &*found;
}

SelfGroup* SelfBlockStore::edit(const std::string& name) {
    return const_cast<SelfGroup*>(find(name));
}

bool SelfBlockStore::isReal(const std::string& name) const {
    const SelfGroup* group = find(name);
    return group && group->name == name;
}

static bool hasForbidden(const std::string& name) {
    const char* end = name.data() + name.size();
    for (const char* at = name.data(); at < end; at += text::CharBytes(at, end)) {
        const bool isOneByte = text::CharBytes(at, end) == 1;
        if (isOneByte && (static_cast<unsigned char>(*at) < ' ' || *at == '\x7F' || strchr(c_forbidden, *at)))
            return true;
    }
    return false;
}

Result SelfBlockStore::checkNewName(const std::string& name) const {
    if (name.empty())
        return {false, text::InUsersCharacters("自选板块名称不能为空，请输入。").Str()};
    for (const SelfGroup& group : m_groups) {
        if (text::EqualNoCase(group.name, name))
            return {false, text::InUsersCharacters("该自选板块名称已存在，请重新输入。").Str()};
    }
    if (hasForbidden(name))
        return {false, text::InUsersCharacters("自选股分组名称中不能包含以下非法字符：%s", c_forbidden).Str()};
    return {};
}

Result SelfBlockStore::checkDelete(const std::string& name) const {
    if (!find(name))
        return noSuchGroup();
    if (m_groups.size() == 1)
        return {false, text::InUsersCharacters("当前自选股只剩最后一个，无法再删除！").Str()};
    return {};
}

void SelfBlockStore::add(const std::string& name) {
    if (!isReal(name))
        m_groups.push_back({name, {}});
}

void SelfBlockStore::remove(const std::string& name) {
    std::erase_if(m_groups, [&](const SelfGroup& group) { return group.name == name; });
}

Result SelfBlockStore::addCodes(const std::string& group, const std::vector<CodeID>& codes,
                                std::vector<CodeID>& changed) {
    SelfGroup* target = edit(group);
    if (!target)
        return noSuchGroup();
    Result result;
    for (const CodeID& code : codes) {
        if (code.code.empty()) {
            result = {false, "无效的证券代码"};
        } else if (!target->contains(code)) {
            if (static_cast<int>(target->codes.size()) >= m_limit)
                return groupIsFull();
            target->codes.push_back(code);
            changed.push_back(code);
        }
    }
    return result;
}

Result SelfBlockStore::removeCodes(const std::string& group, const std::vector<CodeID>& codes,
                                   std::vector<CodeID>& changed) {
    SelfGroup* target = edit(group);
    if (!target)
        return noSuchGroup();
    for (const CodeID& code : codes) {
        if (std::erase(target->codes, code))
            changed.push_back(code);
    }
    return {};
}

Result SelfBlockStore::orderCodes(const std::string& group, const std::vector<CodeID>& order,
                                  std::vector<CodeID>& changed) {
    SelfGroup* target = edit(group);
    if (!target)
        return noSuchGroup();
    std::vector<CodeID> known = order;
    dropDoubles(known);
    std::erase_if(known, [&](const CodeID& code) { return !target->contains(code); });
    changed = movedMembers(target->codes, known);
    moveMembers(target->codes, known, changed);
    return {};
}

bool SelfBlockStore::moveCodes(const std::string& from, const std::string& to, const std::list<CodeID>& codes,
                               std::vector<CodeID>& moved) {
    SelfGroup* source = edit(from);
    SelfGroup* target = edit(to);
    if (!source || !target || source == target)
        return false;
    bool someStay = false;
    for (const CodeID& code : codes) {
        if (!source->contains(code))
            continue;
        if (!target->contains(code)) {
            if (static_cast<int>(target->codes.size()) >= m_limit) {
                someStay = true;
                continue;
            }
            target->codes.push_back(code);
        }
        std::erase(source->codes, code);
        moved.push_back(code);
    }
    return someStay;
}
