/*
 * Carries the user's stock groups to the server and back, where they are blocks with a number and
 * a name. A small INI file remembers per customer which number each name had, so that Upload can
 * tell a renamed block from a new one. Upload announces the names, asks for the resulting numbers
 * and then sends the members; Download fetches the blocks and merges them into the local groups.
 * Both return false when something was left out, even if the rest went through.
 */
#include "tools/userdata/BlockTransfer.h"

#include <algorithm>
#include <cstdlib>

#include "helpers/text/Paths.h"
#include "marketdata/ISelfBlockManager.h"
#include "platform/system/Files.h"
#include "platform/system/Ini.h"
#include "platform/text/Gbk.h"
#include "tools/stocks/Groups.h"

namespace blocks {

namespace {

using Blocks = CCenterClient::Blocks;

struct SelfBlockCodeData {
    CString name;
    CCenterClient::Codes codes;
};

ISelfBlockManager& Store() {
    return *ISelfBlockManager::instance();
}

std::string IdFile() {
    return GetFolderByKind(FOLDER_SETTING).Str() + "BlockNameToID.fi";
}

bool HasAnyOf(const std::string& name, std::string_view characters) {
    return text::FindLast(name, characters) != name.npos;
}

// These part the list of names.
bool CannotTravel(const std::string& name) {
    return HasAnyOf(name, ",\r\n");
}

// Compares without regard to case; returns end() when there is none.
Blocks::const_iterator FindByName(const Blocks& server, const std::string& name) {
    return std::ranges::find_if(server, [&](const auto& block) { return text::EqualNoCase(block.second.Str(), name); });
}

// Gives an empty map when the customer has no section, which ClassifyLocalBlocks treats as nothing
// being known yet.
Ids ReadBlockIdFile(const CString& customer) {
    Ids ids;
    for (const auto& [name, id] : ini::Entries(IdFile(), customer.Str()))
        ids[name] = std::atoi(id.c_str());
    return ids;
}

void WriteBlockIdFile(const CString& customer, const Blocks& server) {
    if (server.empty() || !files::Exists(IdFile()))
        return;
    // The whole section goes first, or names that are no longer on the server would stay in it.
    ini::DeleteSection(IdFile(), customer.Str());
    for (const auto& [id, name] : server) {
        if (!HasAnyOf(name.Str(), "=[;\r\n"))  // no key of an INI file; such a block is found by its name
            ini::SetInt(IdFile(), customer.Str(), name.Str(), id);
    }
}

// Nothing when a name is missing there, or two names meet in one block.
std::optional<Blocks> MapLocalBlocksToServer(const std::vector<std::string>& local, const Blocks& server) {
    Blocks mapped;
    for (const std::string& name : local) {
        // With block 7 named "Tech", the local names "Tech" and "TECH" both lead to 7; the second
        // emplace fails and nothing is mapped.
        const auto block = FindByName(server, name);
        if (block == server.end() || !mapped.emplace(block->first, name).second)
            return {};
    }
    return mapped;
}

// Another program may have stored an index or a fund without its type.
tools::Securities SecuritiesOf(const CCenterClient::Codes& codes) {
    tools::Securities securities = tools::SecuritiesOf(codes);
    for (common::CodeProperty& security : securities) {
        // Looked up only when the name is empty; a security that is not found stays as it came.
        const auto known = security.name.empty() ? tools::FindSecurityByCode(security.code.toString()) : nullptr;
        if (known)
            security = *known;
    }
    return securities;
}

bool Merge(const std::vector<SelfBlockCodeData>& downloaded) {
    std::vector<std::string> local;
    if (!Store().getGroupNames(local).ok)
        return false;
    bool isWhole = true;
    groups::CChanges changes;
    for (const SelfBlockCodeData& block : downloaded) {
        const auto find = [&](const CString& name) {
            return std::ranges::find_if(local, [&](auto& known) { return text::EqualNoCase(known, name.Str()); });
        };
        const CString newName = GroupNameOf(block.name);
        // The name is tried as it was downloaded, then in its local form; only when neither exists
        // is a group added.
        auto same = find(block.name);
        if (same == local.end())
            same = find(newName);
        // A name that could not be uploaded again is not added. The block is skipped and the
        // result becomes false, but the others still go in.
        if (same == local.end() && (CannotTravel(newName.Str()) || !Store().addGroup(newName).ok)) {
            isWhole = false;
            continue;
        }
        // An existing group keeps its local spelling.
        changes.Add(same == local.end() ? newName : CString(*same), SecuritiesOf(block.codes));
    }
    TellGroupsChanged();  // also of new groups without members
    return isWhole && !changes.IsRefused();
}

}  // namespace

// Builds the "number-name," list: new blocks with number 0, then renamed, then unchanged ones.
// With A=5 and B=6 known, the server holding 5 "A" and 6 "X", and A, B and C local, it gives
// "0-C,6-B,5-A,". A known number that the server no longer has counts as new. When nothing is
// known, a name the server already has is left out.
CString ClassifyLocalBlocks(const std::vector<std::string>& local, const Ids& known, const Blocks& server) {
    CString fresh, changed, unchanged;
    for (const std::string& name : local) {
        const auto id = known.find(name);
        const auto block = id == known.end() ? server.end() : server.find(id->second);
        if (block != server.end())
            (text::EqualNoCase(block->second.Str(), name) ? unchanged : changed)
                .AppendFormat("%d-%s,", block->first, name);
        else if (!known.empty() || FindByName(server, name) == server.end())
            fresh.AppendFormat("%d-%s,", 0, name);
    }
    return fresh + changed + unchanged;
}

bool Upload(CCenterClient& center, const Blocks& server) {
    std::vector<std::string> local;
    if (!Store().getGroupNames(local).ok)
        return false;
    // Names that cannot be sent are dropped and make the result false; the other groups still go.
    bool isWhole = std::erase_if(local, CannotTravel) == 0;
    const CString list = ClassifyLocalBlocks(local, ReadBlockIdFile(center.Customer()), server);
    if (!list.IsEmpty() && !center.SendBlockList(list))
        return false;
    // Asked again because new blocks get their numbers from the server.
    const std::optional<Blocks> listed = center.QueryServerBlocks();
    const std::optional<Blocks> mapped = listed ? MapLocalBlocksToServer(local, *listed) : std::nullopt;
    if (!mapped)
        return false;
    for (const auto& [id, name] : *mapped) {
        CCenterClient::Codes codes;
        // &= evaluates its right side each time, so one failure does not stop the later groups; &&
        // keeps a group whose members could not be read from being sent as empty.
        isWhole &= Store().getGroupStocks(name, codes).ok && center.SendBlockCodes(id, codes);
    }
    WriteBlockIdFile(center.Customer(), *listed);
    return isWhole;
}

bool Download(CCenterClient& center, const Blocks& server) {
    std::vector<SelfBlockCodeData> downloaded;
    for (const auto& [id, name] : server) {
        if (std::optional<CCenterClient::Codes> codes = center.QueryBlockCodes(id))
            downloaded.push_back({name, std::move(*codes)});
    }
    // One missing block gives up the whole download before anything local is changed.
    if (downloaded.size() < server.size())
        return false;
    WriteBlockIdFile(center.Customer(), server);
    return Merge(downloaded);
}

}  // namespace blocks
