#pragma once

#include <gtest/gtest.h>

#include <memory>
#include <vector>

#include "formula/compiler/FormulaCompiler.h"
#include "formula/engine/FormulaCalc.h"
#include "formula/engine/PeriodCodes.h"
#include "platform/testing/PrintGbk.h"

// A day bar in shares and yuan; its open is the close of the day before in most tests.
inline common::KlineBar Bar(uint64_t date, double open, double high, double low, double close, uint64_t volume = 100,
                            double amount = 0) {
    common::KlineBar bar;
    bar.time = date * 1000000000;
    bar.open = open;
    bar.high = high;
    bar.low = low;
    bar.close = close;
    bar.volume = volume;
    bar.amount = amount;
    return bar;
}

// Day bars from 2 January 2024 on, without weekends, whose four prices are the same.
inline std::vector<common::KlineBar> BarsOf(const std::vector<double>& closes) {
    std::vector<common::KlineBar> bars;
    uint64_t date = 20240102;
    for (const double close : closes) {
        bars.push_back(Bar(date, close, close, close, close));
        ++date;
    }
    return bars;
}

// Calculates formulas without a window or a server.
class FormulaFixture : public testing::Test {
protected:
    FormulaFixture() { m_services.store = std::make_shared<CFormulaStore>(); }

    // Compiles and files a formula; one of that name is replaced.
    void Define(const CString& name, const CString& source, int indexType = INDEX_TECHNICAL) {
        auto formula = std::make_shared<CIndexFormula>();
        formula->SetName(name);
        formula->SetIndexType(indexType);
        formula->SetContent(source);
        CFormulaCompiler compiler;
        compiler.SetIndexType(indexType);
        compiler.SetSource(source);
        ASSERT_TRUE(compiler.Compile()) << source << ": " << compiler.GetLastError()->id;
        formula->SetCompiled(compiler.Detach());
        m_services.store->Remove(name, indexType);
        m_services.store->Add(formula);
    }

    CFormulaCalc& Calculator(const std::vector<common::KlineBar>& bars, short period = PERIOD_DAY) {
        m_code.priceUnit = 1;
        m_calc = std::make_unique<CFormulaCalc>(nullptr, m_services);
        m_calc->SetRequest(m_code, period, bars, 0);
        return *m_calc;
    }

    // The values of the last line of a formula.
    CCalcSeries Calc(const CString& source, const std::vector<common::KlineBar>& bars, short period = PERIOD_DAY) {
        Define("TEST", source);
        CFormulaCalc& calc = Calculator(bars, period);
        calc.AddIndex("TEST", INDEX_TECHNICAL, {});
        calc.Calc("TEST", INDEX_TECHNICAL);
        m_failed = calc.GetFailedLines("TEST", INDEX_TECHNICAL);
        const std::shared_ptr<const CVariableTable> table = m_services.store->Lookup("TEST", 1)->GetCompiled();
        CCalcSeries values;
        calc.GetLineData("TEST", table->GetAt(table->GetCount() - 1)->name, &values);
        return values;
    }

    CFormulaCalc::Services m_services;
    common::CodeProperty m_code;
    std::unique_ptr<CFormulaCalc> m_calc;
    std::vector<CString> m_failed;
};

// A missing value in the tables of expected ones.
inline constexpr double NONE = NO_VALUE;

inline void ExpectValues(const CCalcSeries& values, const std::vector<double>& expected, const CString& what) {
    ASSERT_EQ(values.Count(), static_cast<int>(expected.size())) << what;
    for (int i = 0; i < values.Count(); ++i) {
        if (expected[i] == NONE || values[i] == NONE)
            EXPECT_EQ(values[i], expected[i]) << what << " at bar " << i;
        else
            EXPECT_NEAR(values[i], expected[i], 1e-9 * std::max(1.0, std::abs(expected[i]))) << what << " at bar " << i;
    }
}
