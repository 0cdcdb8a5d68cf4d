#pragma once

#include <map>

#include "common/CodeID.h"

// What is selected in a table of securities. It belongs to them, not to their rows: these come late and in parts, and
// move with the ranking.
struct Selection {
    enum Stage {
        awaitsFirstRow,  // nobody has chosen: the next answer selects its first row
        hasFirstRow,     // one did, and the security keeps it until another order begins
        isChosen,        // by the user, here or in another diagram of the page: then it is none of these
        isSought,        // he wants to see it, and the next answer knows its row
    };
    static constexpr int c_elsewhere = -1;  // no known row shows it

    bool IsUsers() const { return stage == isChosen || stage == isSought; }

    std::multimap<int, common::CodeID> rows;  // no code: the row has none yet
    common::CodeID last;                      // of the row that was selected last
    Stage stage = awaitsFirstRow;
};
