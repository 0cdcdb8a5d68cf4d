#pragma once

#include <memory>

#include "platform/gdi/Printing.h"

class QPrinter;

namespace gdi {

class PageMarks;
class PageWriter;

// A document on its way to the printer.
class PrintJob {
public:
    explicit PrintJob(const PrinterChoice& choice);
    ~PrintJob();

    bool IsValid() const;
    SIZE PageSize() const { return m_size; }  // pixels that can be printed on
    int Resolution() const;                   // pixels an inch
    bool InColor() const { return m_inColor; }

    bool Begin(const std::string& name, const std::string& file);
    bool PrintPage(PageMarks& page);
    bool End();
    void Abort();

private:
    void PrintToFile(const std::string& file);

    std::unique_ptr<QPrinter> m_printer;
    std::string m_file;  // empty: paper
    // Qt tells no failure to write, so the PDF is made in memory and then stored as a whole.
    int m_memory = -1;
    std::unique_ptr<PageWriter> m_writer;
    SIZE m_size{0, 0};
    bool m_inColor;
    bool m_firstPage = true;
};

}  // namespace gdi
