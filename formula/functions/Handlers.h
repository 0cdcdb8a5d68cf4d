#pragma once

#include <array>
#include <type_traits>

#include "formula/engine/FormulaCalcItem.h"
#include "formula/model/FunctionDef.h"

// Makes handlers of plain functions over series: they evaluate the arguments, see to it that all have one length, and
// hand over a result of that length without values.
namespace handlers {

template <size_t count>
bool CalcArguments(CFormulaCalcItem& item, const CNodeArgs& args, std::array<CCalcDataInfo, count>& values) {
    for (size_t i = 0; i < count; ++i) {
        if (!item.CalcNode(*args[i], values[i]) || values[i].Count() != values[0].Count())
            return false;
    }
    return true;
}

template <auto function>
struct SeriesHandler;

// bool f(CCalcSeries& result, const CCalcSeries& argument ...), and the quotes as a last parameter when it wants them
template <class... Parameters, bool (*function)(CCalcSeries&, Parameters...)>
struct SeriesHandler<function> {
    static constexpr bool wantsQuotes = (std::is_same_v<Parameters, IQuoteDataInterface&> || ...);
    static constexpr size_t count = sizeof...(Parameters) - (wantsQuotes ? 1 : 0);

    static bool Handle(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result) {
        std::array<CCalcDataInfo, count> values;
        if (!CalcArguments(item, args, values))
            return false;
        result.Reset(values[0].Count());
        return Call(item, values, result, std::make_index_sequence<count>());
    }

private:
    template <size_t... index>
    static bool Call(CFormulaCalcItem& item, const std::array<CCalcDataInfo, count>& values, CCalcSeries& result,
                     std::index_sequence<index...>) {
        if constexpr (wantsQuotes)
            return item.GetBarCount() == result.Count() && function(result, values[index]..., item);
        else
            return function(result, values[index]...);
    }
};

template <auto function>
inline constexpr BuiltinHandler Series = &SeriesHandler<function>::Handle;

template <auto function>
struct BarHandler;

// double f(double argument ...), called for every bar where all arguments have a value
template <class... Numbers, double (*function)(Numbers...)>
struct BarHandler<function> {
    static bool Handle(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result) {
        std::array<CCalcDataInfo, sizeof...(Numbers)> values;
        if (!CalcArguments(item, args, values))
            return false;
        result.Reset(values[0].Count());
        Call(values, result, std::index_sequence_for<Numbers...>());
        return true;
    }

private:
    template <size_t... index>
    static void Call(const std::array<CCalcDataInfo, sizeof...(Numbers)>& values, CCalcSeries& result,
                     std::index_sequence<index...>) {
        const std::array<const double*, sizeof...(Numbers)> arguments = {values[index].Values().data()...};
        const int count = result.Count();
#pragma GCC ivdep
        for (int i = 0; i < count; ++i) {
            const double value = function(arguments[index][i]...);
            result[i] = ((arguments[index][i] != NO_VALUE) & ...) ? value : NO_VALUE;
        }
    }
};

template <auto function>
inline constexpr BuiltinHandler EachBar = &BarHandler<function>::Handle;

}  // namespace handlers
