/*
 * Lays out the dialog that asks for a mark's text; ES_WANTRETURN lets Enter start a new line in
 * the field instead of pressing the default button.
 */
#include "charts/analysis/memo/MarkContentDlg.h"

#include "platform/user/Resources.h"

namespace {

constexpr DialogItem c_items[] = {
    {"Edit", "", CMarkContentDlg::c_textId, 7, 7, 176, 76,
     ES_MULTILINE | ES_AUTOVSCROLL | ES_WANTRETURN | WS_BORDER | WS_TABSTOP},
    item::Button("确定", IDOK, 79, 90),
    item::Button("取消", IDCANCEL, 133, 90),
};
constexpr DialogTemplate c_template{"输入标记文本内容", 0, 0, 190, 111, item::c_dialog, c_items};
const DialogResource c_resource(ThisModule(), CMarkContentDlg::IDD, c_template);

}  // namespace
