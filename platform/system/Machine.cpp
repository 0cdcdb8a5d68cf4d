/*
 * Gathers three independent helpers that share no state: scaled integer division, the hardware
 * address of a network adapter through the Linux interface list, and the version record found by
 * searching a file's bytes.
 */
#include "platform/system/Machine.h"

#include <ifaddrs.h>
#include <linux/if_packet.h>
#include <net/if.h>

#include <algorithm>
#include <cstdlib>
#include <map>

#include "platform/system/Files.h"

int MulDiv(int number, int numerator, int denominator) {
    if (denominator == 0)
        return -1;
    const long long product = static_cast<long long>(number) * numerator;
    // Rounding works on magnitudes and the sign returns afterwards: for -7 * 1 / 2, (7 + 1) / 2 is
    // 4 and the result -4.
    const long long size = std::llabs(product);
    const long long divisor = std::llabs(static_cast<long long>(denominator));
    const long long rounded = (size + divisor / 2) / divisor;
    const long long result = (product < 0) != (denominator < 0) ? -rounded : rounded;
    return result > INT32_MAX || result < INT32_MIN ? -1 : static_cast<int>(result);
}

std::vector<BYTE> GetAdapterAddress() {
    std::map<unsigned, std::vector<BYTE>> byNumber;  // the system's own order
    ifaddrs* all = nullptr;
    if (getifaddrs(&all) != 0)
        return {};
    for (const ifaddrs* adapter = all; adapter; adapter = adapter->ifa_next) {
        if (!adapter->ifa_addr || adapter->ifa_addr->sa_family != AF_PACKET || (adapter->ifa_flags & IFF_LOOPBACK))
            continue;
        const auto* link = reinterpret_cast<const sockaddr_ll*>(adapter->ifa_addr);
        std::vector<BYTE> address(link->sll_addr, link->sll_addr + link->sll_halen);
        // Adapters with an all-zero address are passed over. The map sorts by interface number, so
        // its first element is the lowest.
        if (std::any_of(address.begin(), address.end(), [](BYTE byte) { return byte != 0; }))
            byNumber[if_nametoindex(adapter->ifa_name)] = address;
    }
    freeifaddrs(all);
    return byNumber.empty() ? std::vector<BYTE>() : byNumber.begin()->second;
}

bool ReadVersionRecord(std::string_view file, VersionRecord& record) {
    const std::string content = files::Read(file);
    const std::string mark = std::string("VELMORA") + '\x01' + "VERSION" + '\0';  // not as one text in this file
    const size_t at = content.find(mark);
    if (at == std::string::npos)
        return false;
    const char* const product = content.c_str() + at + mark.size();
    record.product = product;
    // The version follows the product's closing zero. If the product runs to the end of the file,
    // the limit keeps the pointer on the string's own final zero and the version is empty.
    record.version = std::min(product + record.product.size() + 1, content.c_str() + content.size());
    return true;
}
