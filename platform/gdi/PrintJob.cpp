/*
 * Runs print jobs through Qt and offers them as device contexts. A printer context holds a
 * PrintJob and a page: drawing goes to the page, and EndPage hands it to the job's PageWriter,
 * which lives from Begin to End or Abort. StartDoc comes first, then StartPage and EndPage for
 * each page, then EndDoc. Output to a file is collected in a memory file, which End copies to its
 * place.
 */
#include "platform/gdi/PrintJob.h"

#include <sys/mman.h>
#include <unistd.h>

#include <QPageLayout>
#include <QPrinter>
#include <QPrinterInfo>
#include <cstring>

#include "platform/gdi/Context.h"
#include "platform/gdi/PageWriter.h"
#include "platform/system/Files.h"
#include "platform/text/Convert.h"

namespace gdi {
namespace {

// Sharp on paper, and a page still fits into 40 MB.
constexpr int c_resolution = 300;

QString FromGbk(const std::string& text) {
    return QString::fromUtf8(text::GbkToUtf8(text).c_str());
}

std::string MemoryFile(int descriptor) {
    return "/proc/self/fd/" + std::to_string(descriptor);
}

}  // namespace

PrintJob::PrintJob(const PrinterChoice& choice) : m_inColor(choice.inColor) {
    // A PDF needs no installed printer. With neither, m_printer stays null and IsValid fails.
    if (choice.file.empty() && QPrinterInfo::availablePrinterNames().isEmpty())
        return;
    m_printer = std::make_unique<QPrinter>(QPrinter::HighResolution);
    if (!choice.printer.empty())
        m_printer->setPrinterName(FromGbk(choice.printer));
    if (!choice.file.empty())
        PrintToFile(choice.file);
    m_printer->setResolution(c_resolution);
    m_printer->setPageOrientation(choice.landscape ? QPageLayout::Landscape : QPageLayout::Portrait);
    m_printer->setColorMode(choice.inColor ? QPrinter::Color : QPrinter::GrayScale);
    m_printer->setCopyCount(max(1, choice.copies));
    // Measured last, since resolution and orientation change the size in pixels.
    const QRectF page = m_printer->pageRect(QPrinter::DevicePixel);
    m_size = {static_cast<LONG>(page.width()), static_cast<LONG>(page.height())};
}

PrintJob::~PrintJob() {
    // Ends an open document while the memory file it may write to is still open.
    Abort();
    if (m_memory >= 0)
        close(m_memory);
}

void PrintJob::PrintToFile(const std::string& file) {
    m_file = file;
    // A file given to Begin replaces the constructor's; both go through the same memory file.
    if (m_memory < 0)
        m_memory = memfd_create("print", MFD_CLOEXEC);
    m_printer->setOutputFormat(QPrinter::PdfFormat);
    m_printer->setOutputFileName(QString::fromStdString(MemoryFile(m_memory)));
}

bool PrintJob::IsValid() const {
    return m_printer && m_printer->isValid() && m_size.cx > 0 && m_size.cy > 0;
}

int PrintJob::Resolution() const {
    return c_resolution;
}

bool PrintJob::Begin(const std::string& name, const std::string& file) {
    if (m_writer)
        return false;
    m_printer->setDocName(FromGbk(name));
    if (!file.empty())
        PrintToFile(file);
    m_writer = std::make_unique<PageWriter>();
    m_firstPage = true;
    if (m_writer->Painter().begin(m_printer.get()))
        return true;
    m_writer.reset();
    return false;
}

bool PrintJob::PrintPage(PageMarks& page) {
    // Qt opens the first page with begin(), so newPage() comes before the later ones only.
    if (!m_writer || (!m_firstPage && !m_printer->newPage()))
        return false;
    m_firstPage = false;
    m_writer->Write(page, m_size);
    return true;
}

bool PrintJob::End() {
    // The painter has to end before the memory file is read, as Qt completes the PDF then. If that
    // fails, m_file is not written.
    const bool ended = m_writer && m_writer->Painter().end();
    m_writer.reset();
    std::string pdf;
    return ended && (m_file.empty() || (files::Read(MemoryFile(m_memory), pdf) && files::Write(m_file, pdf)));
}

void PrintJob::Abort() {
    if (!m_writer)
        return;
    // Only End writes m_file, so an aborted document leaves it alone.
    m_printer->abort();
    m_writer->Painter().end();
    m_writer.reset();
}

std::vector<std::string> PrinterNames() {
    std::vector<std::string> names;
    for (const QString& name : QPrinterInfo::availablePrinterNames())
        names.push_back(text::Utf8ToGbk(name.toUtf8().toStdString()));
    const std::string usual = text::Utf8ToGbk(QPrinterInfo::defaultPrinterName().toStdString());
    // The usual printer moves to the front; the others keep their order.
    std::stable_partition(names.begin(), names.end(), [&](const std::string& name) { return name == usual; });
    return names;
}

HDC OpenPage(SIZE size) {
    auto* const context = new Context;
    context->isMemory = true;  // ended by DeleteDC
    context->opaque = true;
    context->page = std::make_unique<PageMarks>(size);
    // The context draws straight into the page's own picture.
    context->pixels = context->page->Picture();
    context->SetVisible(context->pixels->Bounds());
    return static_cast<HDC>(Enter(context));
}

HDC OpenPrinter(const PrinterChoice& choice) {
    auto print = std::make_unique<PrintJob>(choice);
    if (!print->IsValid())
        return nullptr;
    const HDC printer = OpenPage(print->PageSize());
    FindContext(printer)->print = std::move(print);
    return printer;
}

bool PrintPage(HDC printer, HDC page) {
    Context* const to = FindContext(printer);
    Context* const from = FindContext(page);
    return to && to->print && from && from->page && to->print->PrintPage(*from->page);
}

}  // namespace gdi

using namespace gdi;

HDC CreateDC(LPCSTR driver, LPCSTR device, LPCSTR, const void*) {
    // Anything but DISPLAY, null too, opens a printer: portrait, in colour, one copy.
    if (!driver || std::strcmp(driver, "DISPLAY") != 0)
        return OpenPrinter({device ? device : "", "", false, true, 1});
    return CreateCompatibleDC(nullptr);
}

namespace {

// Null for a context without a job. One with a job comes from OpenPrinter and so has a page too,
// which is why callers use `page` unchecked.
PrintJob* JobOf(HDC dc) {
    Context* const context = FindContext(dc);
    return context ? context->print.get() : nullptr;
}

}  // namespace

int StartDoc(HDC dc, const DOCINFO* document) {
    PrintJob* const print = JobOf(dc);
    if (!print || !document)
        return -1;
    const char* const name = document->lpszDocName;
    const char* const file = document->lpszOutput;
    return print->Begin(name ? name : "", file ? file : "") ? 1 : -1;
}

int StartPage(HDC dc) {
    if (!JobOf(dc))
        return -1;
    // Removes the marks of the page before; the job itself gets a page at EndPage.
    FindContext(dc)->page->Clear();
    return 1;
}

int EndPage(HDC dc) {
    PrintJob* const print = JobOf(dc);
    return print && print->PrintPage(*FindContext(dc)->page) ? 1 : -1;
}

int EndDoc(HDC dc) {
    PrintJob* const print = JobOf(dc);
    return print && print->End() ? 1 : -1;
}

int AbortDoc(HDC dc) {
    PrintJob* const print = JobOf(dc);
    if (!print)
        return -1;
    print->Abort();
    return 1;
}
