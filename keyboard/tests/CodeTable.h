/*
 * Answers questions about codes from lists in memory and defines ICodePropertyMng::instance(), so
 * the tested code reads these lists through the usual interface. That definition is not inline, so
 * just one source file of a program may include it. The lists have to be filled before a search
 * thread reads them, as nothing locks them; delay and haveCome are atomic and may change
 * meanwhile.
 */
#pragma once

#include <atomic>
#include <chrono>
#include <string>
#include <thread>

#include "marketdata/ICodePropertyMng.h"

// Code tables of our own in place of the data center's: the program that includes this is linked against them.
class StandInCodes : public ICodePropertyMng {
public:
    List stocks, indices, blocks;
    std::atomic<int> delay = 0;  // milliseconds of a slow data center
    std::atomic<bool> haveCome = true;

    static StandInCodes& Get() {
        // Not destroyed at exit, so a thread still searching then finds it.
        static StandInCodes& codes = *new StandInCodes;
        return codes;
    }
    static void Add(List& list, int type, int market, const std::string& code, const std::string& name) {
        auto property = std::make_shared<common::CodeProperty>();
        property->code = {type, market, code};
        property->name = name;
        list.push_back(property);
    }

    common::Result init() override { return {}; }
    // Looks through stocks, then indices, then blocks; out stays untouched if none fits.
    common::Result getCodeProperty(const common::CodeID& code, std::shared_ptr<common::CodeProperty>& out) override {
        for (const List* list : {&stocks, &indices, &blocks}) {
            for (const auto& property : *list) {
                if (property->code == code) {
                    out = property;
                    return {};
                }
            }
        }
        return {false, "", 0};
    }
    common::Result getCodeIDByCode(const std::string&, common::CodeID&) override { return {false, "", 0}; }
    common::Result getStockCodeProperty(List& out) override {
        // Sleeps before haveCome is read, so a table that comes during the delay is already
        // answered.
        std::this_thread::sleep_for(std::chrono::milliseconds(delay));
        return Answer(out, haveCome ? stocks : List());
    }
    common::Result getIndexCodeProperty(List& out) override { return Answer(out, indices); }
    common::Result getFundCodeProperty(List& out) override { return Answer(out, {}); }
    common::Result getBondCodeProperty(List& out) override { return Answer(out, {}); }
    common::Result getSysBlockCodeProperty(List& out) override { return Answer(out, blocks); }
    common::Result getStockFinanceData(const common::CodeID&, std::shared_ptr<common::FinanceData>&) override {
        return {false, "", 0};
    }
    common::Result getExitRightInfo(const common::CodeID&, std::vector<common::ExcludeRightInfo>&) override {
        return {false, "", 0};
    }
    common::Result getDepthData(const common::CodeID&, common::DepthData&) override { return {false, "", 0}; }

private:
    static common::Result Answer(List& out, const List& list) {
        // Overwritten even when the answer is a refusal; funds and bonds, given an empty list, are
        // refused each time.
        out = list;
        return {!list.empty(), "", 0};  // refused until the table has come
    }
};

ICodePropertyMng* ICodePropertyMng::instance() {
    return &StandInCodes::Get();
}
