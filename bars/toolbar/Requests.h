#pragma once

#include <optional>

#include "config/ToolBarButton.h"

// The file of a picture of the tool bars.
CString ToolBarPicture(const CString& name);
CToolBarButton PicturedButton(const CString& stem);  // with the pictures STEM_normal.png, _over and _down

// What the bars ask the advisory service. Each call blocks.

struct NewMarks {
    std::optional<bool> reports, mainForce;  // unset: no answer came
};
NewMarks AskNewMarks();
void TellMainForceSeen();

// The name to show, empty when it is not known. The user's picture is fetched into lt_home_head.png.
CString SendUserInfoReq();

void DownloadToolBarPictures(const std::vector<std::string>& addresses);
