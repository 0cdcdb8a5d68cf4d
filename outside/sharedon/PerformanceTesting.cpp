/*
 * Measures how long scopes last and sums the times by name in one table for the whole process. An
 * object takes the time when it is built and adds the difference to the table when it is
 * destroyed; the report lists what has ended by then. One mutex guards the table, so scopes may
 * end on several threads.
 */
#include "outside/sharedon/PerformanceTesting.h"

#include <algorithm>
#include <chrono>
#include <cstring>
#include <map>
#include <mutex>
#include <string>

#include "platform/system/Files.h"
#include "platform/system/Paths.h"

namespace {

struct Measured {
    int64_t count = 0;
    int64_t sum = 0;  // microseconds
    int64_t longest = 0;
};

struct Measurements {
    std::mutex lock;
    // The transparent comparison lets a lookup by string_view do without building a string.
    std::map<std::string, Measured, std::less<>> byName;
};

Measurements& All() {
    static Measurements& all = *new Measurements;
    // Never destroyed, so a scope that ends during static destruction still finds the table.
    return all;
}

int64_t Microseconds() {
    using namespace std::chrono;
    return duration_cast<microseconds>(steady_clock::now().time_since_epoch()).count();
}

}  // namespace

CPerformanceTesting::CPerformanceTesting(const char* name) : m_name(name), m_start(Microseconds()) {}

CPerformanceTesting::~CPerformanceTesting() {
    // Taken before the lock, so waiting for other threads does not count as measured time.
    const int64_t passed = Microseconds() - m_start;
    Measurements& all = All();
    std::lock_guard guard(all.lock);
    auto found = all.byName.find(std::string_view(m_name));
    if (found == all.byName.end())
        found = all.byName.emplace(m_name, Measured()).first;
    Measured& measured = found->second;
    ++measured.count;
    measured.sum += passed;
    // After scopes of 1500 and 500 microseconds the entry holds count 2, sum 2000 and longest
    // 1500, reported as 2.000 and 1.500 ms.
    measured.longest = std::max(measured.longest, passed);
}

void CPerformanceTesting::generateTestingReport(const CString& folder, const CString& file) {
    CString report = "name\tcount\tsum ms\tmaximum ms\n";
    {
        std::lock_guard guard(All().lock);
        for (const auto& [name, measured] : All().byName)
            report.AppendFormat("%s\t%lld\t%.3f\t%.3f\n", name, measured.count, measured.sum / 1000.0,
                                measured.longest / 1000.0);
    }
    const std::string place = paths::IsAbsolute(folder.Str()) ? folder.Str() : paths::BinFolder() + folder.Str();
    files::Write(place + "/" + file.Str(), report.Str());
}
