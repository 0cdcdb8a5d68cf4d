#include "trade/channel/TerminalInfo.h"

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <linux/if_packet.h>
#include <mntent.h>
#include <net/if.h>
#include <sys/statvfs.h>
#include <sys/utsname.h>
#include <unistd.h>

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <fstream>
#include <iterator>
#include <memory>
#include <optional>
#include <set>
#include <string>

#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/text/Gbk.h"

#if defined(__x86_64__) || defined(__i386__)
#include <cpuid.h>
#endif

namespace {

bool IsPrintable(char letter) {
    return letter >= ' ' && letter <= '~';
}

std::optional<std::string> FromHexPairs(std::string digits) {
    std::ranges::replace(digits, ' ', '0');
    if (digits.find_first_not_of("0123456789abcdefABCDEF") != digits.npos)
        return {};
    std::string bytes;
    for (size_t at = 0; at + 1 < digits.size(); at += 2) {
        unsigned char value = 0;
        std::from_chars(&digits[at], &digits[at + 2], value, 16);
        if (value != 0 && !IsPrintable(char(value)))
            return {};
        bytes += char(value);
    }
    return bytes.c_str();
}

// The kernel's files do not know their own size.
std::string ReadKernelFile(const std::string& path) {
    std::ifstream file(paths::Native(path), std::ios::binary);
    char bytes[256];
    file.read(bytes, sizeof bytes);
    return {bytes, size_t(file.gcount())};
}

CString SerialOfDisk(const std::string& folder) {
    constexpr std::pair<const char*, size_t> c_places[] = {
        {"/device/serial", 0}, {"/serial", 0}, {"/device/vpd_pg80", 4}};  // a page with a head
    for (const auto& [file, start] : c_places) {
        const std::string content = ReadKernelFile(folder + file);
        const CString serial = DecodeDiskText(text::Trim(content.c_str() + std::min(start, content.size())));
        if (!serial.IsEmpty())
            return serial;
    }
    return "";
}

CString MacAddressOf(const ifaddrs& adapter) {
    CString text;
    if (!adapter.ifa_addr || adapter.ifa_addr->sa_family != AF_PACKET)
        return text;
    const auto* link = reinterpret_cast<const sockaddr_ll*>(adapter.ifa_addr);
    for (int i = 0; i < std::min<int>(link->sll_halen, sizeof link->sll_addr); ++i)
        text.AppendFormat(i ? "-%02X" : "%02X", link->sll_addr[i]);
    return text;
}

// Volumes on disks only: asking one on a network can take for ever, and images of programs are no drives.
bool IsDrive(const mntent& mount) {
    const std::string_view device = mount.mnt_fsname;
    return std::string_view(mount.mnt_dir) == "/" || (device.starts_with("/dev/") && !device.starts_with("/dev/loop"));
}

}  // namespace

CString DecodeDiskText(std::string_view text) {
    const std::string decoded = FromHexPairs(std::string(text)).value_or(std::string(text));
    return std::ranges::all_of(decoded, IsPrintable) ? CString(std::string(text::Trim(decoded))) : CString();
}

CString GetOsDescription() {
    utsname system{};
    const bool known = uname(&system) == 0;
    int major = 0, minor = 0, build = 0;
    std::sscanf(system.release, "%d.%d.%d", &major, &minor, &build);
    CString text;
    text.Format("%s版本：%d.%d(%d)", known ? system.sysname : "unknown OperatingSystem.", major, minor, build);
    return text;
}

CString GetCpuIdString() {
    CString text;
#if defined(__x86_64__) || defined(__i386__)
    unsigned eax, ebx, ecx, edx;
    if (__get_cpuid_count(1, 0, &eax, &ebx, &ecx, &edx))
        text.Format("%08X%08X", edx, eax);
#endif
    return text;
}

CString GetHardDiskSerial() {
    for (const files::Entry& disk : files::Find("/sys/block/*")) {
        if (const CString serial = SerialOfDisk(disk.path); !serial.IsEmpty())
            return serial;
    }
    return "";
}

CString GetLocalIpAddress(const CString& macAddress) {
    ifaddrs* all = nullptr;
    if (getifaddrs(&all) != 0)
        return "";
    const std::unique_ptr<ifaddrs, decltype(&freeifaddrs)> owner(all, freeifaddrs);
    std::string_view wanted;
    for (const ifaddrs* one = all; one; one = one->ifa_next) {
        if (!macAddress.IsEmpty() && MacAddressOf(*one) == macAddress)
            wanted = one->ifa_name;
    }
    CString first;
    for (const ifaddrs* one = all; one; one = one->ifa_next) {
        if (!one->ifa_addr || one->ifa_addr->sa_family != AF_INET || (one->ifa_flags & IFF_LOOPBACK))
            continue;
        char dotted[INET_ADDRSTRLEN] = {};
        inet_ntop(AF_INET, &reinterpret_cast<const sockaddr_in*>(one->ifa_addr)->sin_addr, dotted, sizeof dotted);
        if (one->ifa_name == wanted)
            return dotted;
        if (first.IsEmpty())
            first = dotted;
    }
    return first;
}

CString GetDiskSpaceInfo() {
    std::string text = "#";
    FILE* mounts = setmntent("/proc/self/mounts", "re");
    if (!mounts)
        return CString(text);
    std::set<std::string> devices;
    mntent mount;
    for (char line[8192]; getmntent_r(mounts, &mount, line, sizeof line);) {
        struct statvfs space;
        std::string root = paths::FromNative(mount.mnt_dir);
        if (!IsDrive(mount) || !files::IsFolder(root) || statvfs(mount.mnt_dir, &space) != 0 ||
            !devices.insert(mount.mnt_fsname).second)
            continue;
        text += root.ends_with('/') ? root : root + "/";
        for (const uint64_t blocks : {space.f_blocks, space.f_bfree})
            text += std::to_string(blocks * space.f_frsize >> 20) + "#";
    }
    endmntent(mounts);
    return CString(text);
}
