#pragma once

#include "common/Result.h"

// What the sessions answer when they refuse.
inline common::Result notReady() {
    return {false, "行情服务正在初始化..."};
}
inline common::Result unknownCode() {
    return {false, "无效的证券代码"};
}
inline common::Result onlyTodaysTrades() {
    return {false, "当前服务器只支持当日分笔成交数据！"};
}
inline common::Result badDate() {
    return {false, "申请日期有误"};
}

// Asking again would not help. All other refusals mean "later", a failed sending too.
inline bool isRefusedForGood(const common::Result& result) {
    return !result.ok && (result.message == unknownCode().message || result.message == onlyTodaysTrades().message ||
                          result.message == badDate().message);
}
