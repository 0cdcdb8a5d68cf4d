/*
 * Turns an error number into the text shown to the user. The texts sit in an array without numbers
 * of their own, so the position of an entry is its number minus ERROR_COMMENT. An entry inserted
 * or removed in the middle would shift the text of every later number; new ones belong at the end.
 */
#include "formula/compiler/FormulaError.h"

#include <iterator>

#include "config/core/ShownText.h"

namespace {

// From 2000 on; those that no rule records are kept, because the numbers are known to users.
const char* const TEXTS[] = {
    "注释错误",
    "'!' 取反右边错误",
    "'(' 左括号错误",
    "')' 右括号错误",
    "'| |'绝对值左边错误",
    "'| |'绝对值右边错误",
    "'^ '次方右边错误",
    "'*' 乘号右边错误",
    "'/' 除号右边错误",
    "'+' 加号右边错误",
    "'-' 减号右边错误",
    "'< > = == >= <= <> !=' 逻辑操作符右边错误",
    "'&& AND' 逻辑并且右边错误",
    "'&& AND' 逻辑并且左边错误",
    "'|| OR'  逻辑或右边错误",
    "'|| OR'  逻辑或左边错误",
    "':=' 赋值表达式右边错误",
    "':=' 赋值表达式左边错误",
    "':' 绘图操作符右边错误",
    "':' 绘图操作符左边错误",
    "',' 逗号右边错误",
    "变量定义错误，不能以数字开头",
    "变量重复定义",
    "变量与参数重名",
    "变量与函数重名",
    "' 字符串缺少右边",
    "不可识别的字串",
    "变量不存在",
    "函数参数错误",
    "至少需要一个表达式",
    "表达式没有以分号结尾",
    "线形颜色函数使用错误",
    "语法错误",
    "引用公式语法错误",
    "交易系统输出变量必须以下之一是:ENTERLONG(多头买入)、EXITLONG(多头卖出);ENTERSHORT(空头卖出)、EXITSHORT(空头买入);",
    "自定义颜色错误,COLOR后应为十六进制数或已定义色彩",
    "该指标由服务器计算,不能在公式中引用",
};

}  // namespace

CString CFormulaError::GetText() const {
    // Number 2011 gives index 11, the text on comparison operators. The default id 0 gives -2000,
    // which the next line turns into an empty text, as it does with numbers past the last entry.
    const int index = id - ERROR_COMMENT;
    return index >= 0 && index < static_cast<int>(std::size(TEXTS)) ? ShownText(TEXTS[index]) : CString();
}
