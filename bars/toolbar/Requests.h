#pragma once

#include <optional>

#include "config/ToolBarButton.h"

// The file of a picture of the tool bars.
CString ToolBarPicture(const CString& name);
CString HeadPicture();                               // the file of the account's own picture; it may have none
CToolBarButton PicturedButton(const CString& stem);  // with the pictures STEM_normal.png, _over and _down

// What the bars ask the advisory service. Each call blocks.

struct NewMarks {
    std::optional<bool> reports, mainForce;  // unset: no answer came
};
NewMarks AskNewMarks();
void TellMainForceSeen();

// The name to show, empty when it is not known. The user's picture is fetched into its file.
CString SendUserInfoReq();

void DownloadToolBarPictures(const std::vector<std::string>& addresses);
