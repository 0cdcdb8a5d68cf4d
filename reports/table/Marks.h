#pragma once

#include <memory>

#include "helpers/window/SecurityMark.h"

class CImageList;
class CPopupMenu;

// The commands of the reports with which the user marks securities.
enum MarkCommand : unsigned {
    COMMAND_MARK_TEXT = 4806,
    COMMAND_CANCEL_MARK = 4807,
    COMMAND_MARK_TYPE = 4808 /* + type */
};

std::shared_ptr<CImageList> LoadMarkPictures();  // one list for all who hold it; null when the bitmap is missing
void AddMarkTypes(CPopupMenu& menu, bool withKeys);
