#pragma once

#include <cstdint>

#include "platform/text/CString.h"

// Measures the scope it stands in; number, sum and maximum are collected by name.
class CPerformanceTesting {
public:
    explicit CPerformanceTesting(const char* name);
    ~CPerformanceTesting();
    static void generateTestingReport(const CString& folder, const CString& file);  // under the program folder

private:
    CPerformanceTesting(const CPerformanceTesting&) = delete;
    CPerformanceTesting& operator=(const CPerformanceTesting&) = delete;

    const char* m_name;  // a literal
    int64_t m_start;
};
