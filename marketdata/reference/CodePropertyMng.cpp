#include "marketdata/reference/CodePropertyMng.h"

#include "outside/sharedon/TradeCalendar.h"

// The tables are still empty: every code is unknown.

ICodePropertyMng* ICodePropertyMng::instance() {
    return CodePropertyMng::instance();
}

CodePropertyMng* CodePropertyMng::instance() {
    static CodePropertyMng service;
    return &service;
}

static common::Result notInitialised() {
    return {false, "代码表尚未初始化！"};
}

common::Result CodePropertyMng::init() {
    return {false, "基础数据尚未就绪！"};
}

common::Result CodePropertyMng::getCodeProperty(const common::CodeID&, std::shared_ptr<common::CodeProperty>& out) {
    out.reset();
    return notInitialised();
}

common::Result CodePropertyMng::getCodeIDByCode(const std::string&, common::CodeID&) {
    return {false, "找不到对应的代码！"};
}

common::Result CodePropertyMng::getStockCodeProperty(List& out) {
    out.clear();
    return notInitialised();
}

common::Result CodePropertyMng::getIndexCodeProperty(List& out) {
    return getStockCodeProperty(out);
}

common::Result CodePropertyMng::getFundCodeProperty(List& out) {
    return getStockCodeProperty(out);
}

common::Result CodePropertyMng::getBondCodeProperty(List& out) {
    return getStockCodeProperty(out);
}

common::Result CodePropertyMng::getSysBlockCodeProperty(List& out) {
    return getStockCodeProperty(out);
}

common::Result CodePropertyMng::getStockFinanceData(const common::CodeID&, std::shared_ptr<common::FinanceData>& out) {
    out.reset();
    return notInitialised();
}

common::Result CodePropertyMng::getExitRightInfo(const common::CodeID&, std::vector<common::ExcludeRightInfo>& out) {
    out.clear();
    return notInitialised();
}

common::Result CodePropertyMng::getDepthData(const common::CodeID&, common::DepthData&) {
    return notInitialised();
}

common::Result CodePropertyMng::initProperty(const std::vector<CodePropertyRecord>&,
                                             const std::vector<CodePropertyRecord>&,
                                             const std::vector<CodePropertyRecord>&,
                                             const std::vector<CodePropertyRecord>&,
                                             const std::vector<CodePropertyRecord>&) {
    return notInitialised();
}

common::Result CodePropertyMng::getServerTime() {
    return notInitialised();
}

void CodePropertyMng::LoadTradingDays() {}

void CodePropertyMng::initTradeDaysFromHolidays(const std::set<int>& holidays) {
    if (const auto calendar = common::ITradeCalendar::instance())
        calendar->setHolidays(holidays);
}

void CodePropertyMng::doMaintainTask() {}
