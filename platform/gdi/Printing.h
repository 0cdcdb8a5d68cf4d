#pragma once

#include <string>
#include <vector>

#include "platform/Types.h"

namespace gdi {

struct PrinterChoice {
    std::string printer;  // GBK; empty: the usual one
    std::string file;     // not empty: a PDF instead of paper, stored when the document has ended well
    bool landscape = false;
    bool inColor = true;
    int copies = 1;
};

std::vector<std::string> PrinterNames();

// A context that reports itself as a printer (GetDeviceCaps TECHNOLOGY) and collects a page as a white picture of the
// paper's printable size. StartDoc, StartPage, EndPage, EndDoc, then DeleteDC. Null when there is no printer.
HDC OpenPrinter(const PrinterChoice& choice);

// A page that is drawn now and printed later, if at all. Ended by DeleteDC.
HDC OpenPage(SIZE size);
// Stands for StartPage and EndPage: a page of OpenPage, as large as the paper allows.
bool PrintPage(HDC printer, HDC page);

}  // namespace gdi
