#pragma once

#include <array>
#include <map>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "marketdata/ICodePropertyMng.h"
#include "marketdata/proto/basic.pb.h"

// A new record with what its type tells of it.
std::shared_ptr<common::CodeProperty> newProperty(const common::CodeID& code);
int lotSizeOf(const common::CodeID& code);

// The market of a record of the quote server's table.
common::Market marketOfNumber(uint32_t marketNumber);

// The code tables of one moment. No locks: they are copied, changed and put in place as a whole.
class ReferenceTables {
public:
    using Property = std::shared_ptr<common::CodeProperty>;
    using Table = std::map<common::CodeID, Property>;

    const Table& table(int type) const { return m_tables[type]; }
    bool empty() const;
    Property find(const common::CodeID& code) const;  // null when unknown

    // 600000, 600000.SH, 600000.SH.stock; blanks and zeros around it do not count. Of several securities the first
    // by type and market. Unknown texts of six characters get the identifier that their beginning tells.
    bool findText(std::string_view text, common::CodeID& out) const;
    bool isKnownText(std::string_view text, common::SecurityType type, common::CodeID& out) const;

    // Each section of the message that is not empty replaces its table. Records that did not change stay the same
    // objects, the others take over the prices.
    void update(const BasicData& data);
    void add(Property property);

private:
    void replace(common::SecurityType type, Table fresh);
    void rebuildTexts();

    std::array<Table, common::TYPE_BLOCK + 1> m_tables;
    std::unordered_map<std::string, std::vector<common::CodeID>> m_byText;  // by the code alone, in order
};
