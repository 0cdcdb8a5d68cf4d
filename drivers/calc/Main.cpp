// calc FILE --bars BARS.csv [--period NAME]
// Compiles a formula and prints its lines over the bars of a file.
#include <cstdio>
#include <memory>
#include <stdexcept>
#include <string>

#include "diagram/foundation/TechLineData.h"
#include "drivers/calc/BarsFile.h"
#include "drivers/calc/SourceFile.h"
#include "formula/compiler/FormulaCompiler.h"
#include "formula/engine/FormulaCalc.h"
#include "formula/engine/PeriodCodes.h"
#include "platform/text/Convert.h"

namespace {

const CString FORMULA_NAME = "FORMULA";

struct Options {
    std::string formula;
    std::string bars;
    short period = PERIOD_DAY;
};

Options ReadOptions(int count, char** words) {
    static const char* const usage =
        "usage: calc FILE --bars BARS.csv [--period day|week|month|season|year|minute1|minute5 ...]\n"
        "columns of BARS.csv: time, open, high, low, close, volume (shares), amount";
    Options options;
    for (int i = 1; i < count; ++i) {
        const std::string word = words[i];
        if (word == "--bars" && i + 1 < count) {
            options.bars = words[++i];
        } else if (word == "--period" && i + 1 < count) {
            CString name = words[++i];
            options.period = PeriodCodeFromName(name.MakeUpper());
        } else if (options.formula.empty() && !word.starts_with("--")) {
            options.formula = word;
        } else {
            throw std::runtime_error(usage);
        }
    }
    if (options.formula.empty() || options.bars.empty() || options.period < 0)
        throw std::runtime_error(usage);
    return options;
}

std::shared_ptr<const CVariableTable> CompileFormula(const CSourceFile& source) {
    CFormulaCompiler compiler;
    compiler.SetSource(source.GetText());
    if (compiler.Compile())
        return compiler.Detach();
    const CFormulaError& error = *compiler.GetLastError();
    CString text;
    text.Format("error %d: %s (bytes %d-%d)", error.id, error.GetText(), source.PlaceInFile(error.start),
                source.PlaceInFile(error.end));
    throw std::runtime_error(text::GbkToUtf8(text.Str()));
}

void PrintTable(const CVariableTable& table, const std::vector<std::unique_ptr<CTechLineData>>& lines,
                const std::vector<std::string>& times) {
    std::printf("time");
    for (int i = 0; i < table.GetCount(); ++i) {
        if (lines[i]->flags & TECHLINE_OUTPUT)
            std::printf("\t%s", text::GbkToUtf8(table.GetAt(i)->name.Str()).c_str());
    }
    std::printf("\n");
    for (size_t bar = 0; bar < times.size(); ++bar) {
        std::printf("%s", times[bar].c_str());
        for (const std::unique_ptr<CTechLineData>& line : lines) {
            if (!(line->flags & TECHLINE_OUTPUT))
                continue;
            const double value = line->values[bar].value;
            if (value == INVALID_VALUE)
                std::printf("\t-");
            else
                std::printf("\t%.10g", value);
        }
        std::printf("\n");
    }
}

void CalcAndPrint(const Options& options) {
    const CSourceFile source(options.formula);
    const std::shared_ptr<const CVariableTable> table = CompileFormula(source);
    if (!table)
        throw std::runtime_error("the formula has no lines");
    const CBarsFile file = CBarsFile::Read(options.bars);

    auto formula = std::make_shared<CIndexFormula>();
    formula->SetName(FORMULA_NAME);
    formula->SetCompiled(table);
    CFormulaCalc::Services services;
    services.store = std::make_shared<CFormulaStore>();
    services.store->Add(formula);
    CFormulaCalc calc(nullptr, services);
    common::CodeProperty code;
    code.priceUnit = 1;
    calc.SetRequest(code, options.period, file.bars, 0);
    calc.AddIndex(FORMULA_NAME, INDEX_TECHNICAL, {});

    std::vector<std::unique_ptr<CTechLineData>> lines;
    std::vector<CTechLineData*> records;
    for (int i = 0; i < table->GetCount(); ++i) {
        lines.push_back(std::make_unique<CTechLineData>());
        lines.back()->AllocValues(static_cast<int>(file.bars.size()));
        records.push_back(lines.back().get());
    }
    calc.GetDrawData(FORMULA_NAME, INDEX_TECHNICAL, &records);
    const std::vector<CString> failed = calc.GetFailedLines(FORMULA_NAME, INDEX_TECHNICAL);
    if (!failed.empty())
        throw std::runtime_error("error: cannot calculate " + text::GbkToUtf8(failed[0].Str()));
    PrintTable(*table, lines, file.times);
}

}  // namespace

int main(int count, char** words) {
    try {
        CalcAndPrint(ReadOptions(count, words));
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
