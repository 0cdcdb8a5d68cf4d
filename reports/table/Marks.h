#pragma once

#include <memory>

#include "common/CodeID.h"
#include "config/UserDataCfg.h"

class CImageList;
class CPopupMenu;

// The marks that the user gives securities: ten numbered ones, and texts.
constexpr int c_markTypes = 10, c_textMark = -1;
enum MarkCommand : unsigned {
    COMMAND_MARK_TEXT = 4806,
    COMMAND_CANCEL_MARK = 4807,
    COMMAND_MARK_TYPE = 4808 /* + type */
};

const QxCodeMark* FindMark(const common::CodeID& code);  // null: none
void StoreMark(const common::CodeID& code, int type, const CString& text);
void RemoveMark(const common::CodeID& code);

std::shared_ptr<CImageList> LoadMarkPictures();  // one list for all who hold it; null when the bitmap is missing
void AddMarkTypes(CPopupMenu& menu, bool withKeys);
