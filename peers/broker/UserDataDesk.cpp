#include <algorithm>
#include <cstdlib>

#include "peers/broker/Desks.h"

namespace peers::broker {
namespace {

struct Block {
    std::string name;
    std::vector<std::string> codes;
};

struct Customer {
    std::map<std::pair<std::string, std::string>, std::string> files;  // by name and extension
    std::map<int64_t, Block> blocks;
};

// Files and blocks that a customer keeps at the center.
class UserDataDesk {
public:
    Rows PutFile(Account& account, const Row& request) {
        Customer& customer = Own(account, request);
        const std::string& bytes = request[c_fileField];
        Require(!request["vc_save_name"].empty() && request.Whole("l_atattch_size") == std::ssize(bytes), 802,
                "文件不完整");
        customer.files[FileName(request)] = bytes;
        return {};
    }

    Rows GetFile(Account& account, const Row& request) {
        const auto& files = Own(account, request).files;
        Require(files.contains(FileName(request)), 803, "文件不存在");
        return {{{c_fileField, files.at(FileName(request))}}};
    }

    Rows Blocks(Account& account, const Row& request) {
        Rows rows;
        for (const auto& [number, block] : Own(account, request).blocks)
            rows.push_back({{"vc_bk", number}, {"vc_block_name", block.name}});
        return rows;
    }

    // "0-name," is a new block, "7-name," the name of a known one. Blocks that are not listed stay: a computer lists
    // only those that it knows the numbers of.
    Rows PutBlocks(Account& account, const Row& request) {
        auto& stored = Own(account, request).blocks;
        auto blocks = stored;
        for (const std::string& entry : Split(request["vc_block_name"], ',')) {
            const size_t dash = entry.find('-');
            Require(dash != entry.npos && dash + 1 < entry.size(), 804, "板块列表格式错误");
            const std::string name = entry.substr(dash + 1);
            const int64_t number = std::atoi(entry.c_str());
            Require(number == 0 || blocks.contains(number), 805, "板块不存在");
            if (number != 0)
                blocks[number].name = name;
            else if (std::ranges::none_of(blocks,
                                          [&](const auto& one) { return Lower(one.second.name) == Lower(name); }))
                blocks[++m_lastBlock].name = name;
        }
        stored = std::move(blocks);
        return {};
    }

    Rows PutCodes(Account& account, const Row& request) {
        BlockOf(account, request).codes = Split(request["vc_codes"], ',');
        return {};
    }

    Rows Codes(Account& account, const Row& request) {
        Rows rows;
        for (const std::string& code : BlockOf(account, request).codes)
            rows.push_back({{"vc_code", code}});
        return rows;
    }

private:
    static std::pair<std::string, std::string> FileName(const Row& request) {
        return {request["vc_save_name"], request["vc_atattch_ext"]};
    }

    Customer& Own(const Account& account, const Row& request) {
        Require(request["vc_customer_no"] == account.number, 801, "无权访问其他客户的数据");
        return m_customers[&account];
    }

    Block& BlockOf(const Account& account, const Row& request) {
        auto& blocks = Own(account, request).blocks;
        Require(blocks.contains(request.Whole("vc_bk")), 805, "板块不存在");
        return blocks[request.Whole("vc_bk")];
    }

    std::map<const Account*, Customer> m_customers;
    int m_lastBlock = 0;
};

}  // namespace

void AddUserDataDesk(Functions& functions) {
    const auto desk = std::make_shared<UserDataDesk>();
    const auto served = [&](auto serve) { return Served(desk, serve, false, Proof::Session); };
    functions[50610] = served(&UserDataDesk::PutFile);
    functions[50611] = served(&UserDataDesk::GetFile);
    functions[50612] = served(&UserDataDesk::PutCodes);
    functions[50613] = served(&UserDataDesk::Codes);
    functions[50630] = served(&UserDataDesk::PutBlocks);
    functions[50631] = served(&UserDataDesk::Blocks);
}

}  // namespace peers::broker
