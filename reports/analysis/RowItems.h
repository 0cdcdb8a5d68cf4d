#pragma once

#include <string>

#include "diagram/foundation/DrawCell.h"
#include "platform/mfc/Containers.h"
#include "platform/text/Gbk.h"

// The items of a table's row that is one cell, from the left to the right.
class CRowItems : public CArray<ItemConstructionStruct, const ItemConstructionStruct&> {
public:
    void AddText(const std::string& text, WORD color, WORD font, DWORD flags, double share) {
        ItemConstructionStruct item{{}, color, font, flags, share, 0};
        text::Cut(text, sizeof item.text - 1).copy(item.text, sizeof item.text - 1);
        Add(item);
    }
};
