#pragma once

#include <list>
#include <string>
#include <vector>

#include "common/CodeID.h"
#include "common/Result.h"

constexpr char c_defaultGroup[] = "默认分组";

// One self-selected group: a code is in it once, in the order of the user.
struct SelfGroup {
    std::string name;
    std::vector<common::CodeID> codes;

    bool contains(const common::CodeID& code) const;
    bool operator==(const SelfGroup& other) const { return name == other.name && codes == other.codes; }
};

// The groups of one user and their rules. No threads, no server: whoever changes them tells the server the same.
class SelfBlockStore {
public:
    // The server's list; the default group comes first. False when nothing differs.
    bool replace(std::vector<SelfGroup> groups, int limit);

    const std::vector<SelfGroup>& groups() const { return m_groups; }
    int limit() const { return m_limit; }
    const SelfGroup* find(const std::string& name) const;  // "" and the default group's usual name lead to it
    bool isReal(const std::string& name) const;            // exactly this name

    // What speaks against a new group of this name, or against the end of a group.
    common::Result checkNewName(const std::string& name) const;
    common::Result checkDelete(const std::string& name) const;
    void add(const std::string& name);
    void remove(const std::string& name);

    // These return what was changed: `changed` stays empty when all was so already.
    common::Result addCodes(const std::string& group, const std::vector<common::CodeID>& codes,
                            std::vector<common::CodeID>& changed);  // as many as fit
    common::Result removeCodes(const std::string& group, const std::vector<common::CodeID>& codes,
                               std::vector<common::CodeID>& changed);
    common::Result orderCodes(const std::string& group, const std::vector<common::CodeID>& order,
                              std::vector<common::CodeID>& changed);  // no code comes or goes
    // Codes that the target cannot take stay; returns whether there are such.
    bool moveCodes(const std::string& from, const std::string& to, const std::list<common::CodeID>& codes,
                   std::vector<common::CodeID>& moved);

private:
    SelfGroup* edit(const std::string& name);

    std::vector<SelfGroup> m_groups;
    int m_limit = 200;
};

common::Result groupIsFull();
