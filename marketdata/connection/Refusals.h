#pragma once

#include "common/Result.h"

// What the sessions answer when they refuse.
inline common::Result notReady() {
    return {false, "行情服务正在初始化..."};
}
inline common::Result unknownCode() {
    return {false, "无效的证券代码"};
}
