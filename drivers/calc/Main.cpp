// calc FILE --bars BARS.csv [--period NAME]
// calc FILE --code 600000.SH [--period NAME]
// Compiles a formula and prints its lines over the bars of a file or of a server.
#include <cstdio>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>

#include "diagram/foundation/TechLineData.h"
#include "drivers/calc/BarsFile.h"
#include "drivers/calc/SourceFile.h"
#include "drivers/quotes/Market.h"
#include "formula/compiler/FormulaCompiler.h"
#include "formula/engine/FormulaCalc.h"
#include "formula/engine/PeriodCodes.h"
#include "formula/library/FormulaIndexFile.h"
#include "formula/service/DynaInfoCache.h"
#include "outside/sharedon/TimeHelper.h"
#include "platform/system/Paths.h"
#include "platform/text/Convert.h"

namespace {

// Run stores the compiled formula under this name and CalcAndPrint asks for it by the same one.
constexpr char FORMULA_NAME[] = "FORMULA";
constexpr int SERVER_BARS = 800;

constexpr char USAGE[] =
    "usage: calc FILE --bars BARS.csv | --code 600000.SH  [--period day|week|month|season|year|minute1|minute5 ...]\n"
    "columns of BARS.csv: time, open, high, low, close, volume (shares), amount; also what `quotes bars` prints";

// After ReadOptions exactly one of bars and code is filled.
struct Options {
    std::string formula;
    std::string bars;
    std::string code;
    short period = PERIOD_DAY;
};

// Words may come in any order, and of a repeated option the last counts. An option without its
// value, an unknown one or a second formula ends in the usage text.
Options ReadOptions(int count, char** words) {
    Options options;
    for (int i = 1; i < count; ++i) {
        const std::string word = words[i];
        const bool hasValue = i + 1 < count;
        if (word == "--bars" && hasValue) {
            options.bars = words[++i];
        } else if (word == "--code" && hasValue) {
            options.code = words[++i];
        } else if (word == "--period" && hasValue) {
            CString name = words[++i];
            options.period = PeriodCodeFromName(name.MakeUpper());
        } else if (options.formula.empty() && !word.starts_with("--")) {
            options.formula = word;
        } else {
            throw std::runtime_error(USAGE);
        }
    }
    // The two empty() are equal when both or neither of --bars and --code are given, so exactly
    // one is required. A negative period stands for a name that was not recognised.
    if (options.formula.empty() || options.bars.empty() == options.code.empty() || options.period < 0)
        throw std::runtime_error(USAGE);
    return options;
}

// Returns a table that is never null; a formula that does not compile or yields no table ends in
// an exception.
std::shared_ptr<const CVariableTable> CompileFormula(const CSourceFile& source) {
    CFormulaCompiler compiler;
    compiler.SetSource(source.GetText());
    if (!compiler.Compile()) {
        const CFormulaError& error = *compiler.GetLastError();
        CString text;
        // The places of the error are converted to those of the file, as the compiler was given
        // the text of GetText(). The message is put together in GBK and converted as a whole.
        text.Format("error %d: %s (bytes %d-%d)", error.id, error.GetText(), source.PlaceInFile(error.start),
                    source.PlaceInFile(error.end));
        throw std::runtime_error(text::GbkToUtf8(text.Str()));
    }
    const std::shared_ptr<const CVariableTable> table = compiler.Detach();
    if (!table)
        throw std::runtime_error("error: the formula has no lines");
    return table;
}

// Loads the bars into calc and returns their times, one for each bar, so that the rows of
// PrintTable match the calculated values. Security and period are set before the data is prepared.
std::vector<std::string> FetchBars(CFormulaCalc& calc, const common::CodeProperty& code, short period) {
    calc.SetCodeInfo(code, period, 0);
    common::KlineRequest request;
    request.code = code.code;
    request.end = TimeHelper::getServerDateTime();
    request.count = SERVER_BARS;
    if (!calc.PrepareData(request))
        throw std::runtime_error("error: no bars of " + code.code.toString());
    std::vector<std::string> times;
    for (size_t i = 0; i < calc.GetSeries(QUOTE_DATE).size(); ++i) {
        CString text;
        text.Format("%08.0f", calc.GetSeries(QUOTE_DATE)[i]);
        // Periods within a day get hours and minutes too: date 20240115 and time 93500 give
        // 202401150935, a form that CBarsFile can read back.
        if (HasTimeOfDay(period))
            text.AppendFormat("%04.0f", calc.GetSeries(QUOTE_TIME)[i] / 100);
        times.push_back(text.Str());
    }
    return times;
}

// Entry i of the table and lines[i] belong together, and each line needs a value for every entry
// of times. Heading and rows leave out the same lines, those without TECHLINE_OUTPUT, so the
// columns stay aligned.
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
            // A bar without a value still gets a cell, or the later columns of its row would
            // shift.
            if (value == INVALID_VALUE)
                std::printf("\t-");
            else
                std::printf("\t%.10g", value);
        }
        std::printf("\n");
    }
}

// The bars must be in calc already, from SetRequest or FetchBars, and times must have one entry
// for each of them, since its size is the length given to the lines.
void CalcAndPrint(CFormulaCalc& calc, const CVariableTable& table, const std::vector<std::string>& times) {
    calc.AddIndex(FORMULA_NAME, INDEX_TECHNICAL, {});
    std::vector<std::unique_ptr<CTechLineData>> lines;
    // Borrowed pointers, in the order of the table. They stay valid while lines grows, because the
    // records themselves are on the heap.
    std::vector<CTechLineData*> records;
    for (int i = 0; i < table.GetCount(); ++i) {
        lines.push_back(std::make_unique<CTechLineData>());
        lines.back()->AllocValues(static_cast<int>(times.size()));
        records.push_back(lines.back().get());
    }
    calc.GetDrawData(FORMULA_NAME, INDEX_TECHNICAL, &records);
    // Asked after the calculation and before printing, so a formula with a failed line prints no
    // table at all. Only the first failed line is named.
    const std::vector<CString> failed = calc.GetFailedLines(FORMULA_NAME, INDEX_TECHNICAL);
    if (!failed.empty())
        throw std::runtime_error("error: cannot calculate " + text::GbkToUtf8(failed[0].Str()));
    PrintTable(table, lines, times);
}

void CalcBarsOfFile(const Options& options, const CVariableTable& table, const CFormulaCalc::Services& services) {
    const CBarsFile file = CBarsFile::Read(options.bars);
    CFormulaCalc calc(nullptr, services);
    common::CodeProperty code;
    // A file names no security, so all but the price unit stays at its default.
    code.priceUnit = 1;
    calc.SetRequest(code, options.period, file.bars, 0);
    CalcAndPrint(calc, table, file.times);
}

// The services are taken by value: the quote cache is added to this copy and then moved into calc.
void CalcBarsOfServer(const Options& options, const CVariableTable& table, CFormulaCalc::Services services) {
    // Declared before calc, so it is destroyed after it and is still there while calc uses the
    // quotes.
    const Market market("", false);
    services.quotes = std::make_shared<CDynaInfoCache>(IQuoteWrapper::create());
    CFormulaCalc calc(nullptr, std::move(services));
    // FetchBars runs as an argument, so calc has its bars before CalcAndPrint starts.
    CalcAndPrint(calc, table, FetchBars(calc, market.find(options.code), options.period));
}

void Run(const Options& options) {
    // Found from the program's own place, not from the current folder, and set before the formulas
    // are loaded.
    paths::SetInstallationFolder(paths::Folder(paths::ProgramFile()) + "../Velmora");
    const std::shared_ptr<const CVariableTable> table = CompileFormula(CSourceFile(options.formula));
    auto formula = std::make_shared<CIndexFormula>();
    formula->SetName(FORMULA_NAME);
    formula->SetCompiled(table);
    CFormulaCalc::Services services;
    services.store = std::make_shared<CFormulaStore>();
    // A named object, so it lives until the calculation is over; the store it refers to is
    // declared earlier and outlives it.
    const CFormulaIndexFile library(*services.store);  // for references such as "MACD.DIF"
    services.store->Add(formula);
    if (options.bars.empty())
        CalcBarsOfServer(options, *table, services);
    else
        CalcBarsOfFile(options, *table, services);
}

}  // namespace

// Failures arrive here as exceptions, the usage text among them. The message goes to stderr and
// the exit status is 1.
int main(int count, char** words) {
    try {
        Run(ReadOptions(count, words));
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
