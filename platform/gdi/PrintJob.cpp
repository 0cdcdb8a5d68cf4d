#include "platform/gdi/PrintJob.h"

#include <QPageLayout>
#include <QPainter>
#include <QPrinter>
#include <QPrinterInfo>
#include <cstring>

#include "platform/gdi/Canvas.h"
#include "platform/gdi/Context.h"
#include "platform/gdi/Raster.h"
#include "platform/text/Convert.h"

namespace gdi {
namespace {

// Sharp on paper, and a page still fits into 40 MB.
constexpr int c_resolution = 300;

QString FromGbk(const std::string& text) {
    return QString::fromUtf8(text::GbkToUtf8(text).c_str());
}

}  // namespace

PrintJob::PrintJob(const PrinterChoice& choice) : m_inColor(choice.inColor) {
    if (choice.file.empty() && QPrinterInfo::availablePrinterNames().isEmpty())
        return;
    m_printer = std::make_unique<QPrinter>(QPrinter::HighResolution);
    if (!choice.printer.empty())
        m_printer->setPrinterName(FromGbk(choice.printer));
    if (!choice.file.empty()) {
        m_printer->setOutputFormat(QPrinter::PdfFormat);
        m_printer->setOutputFileName(QString::fromUtf8(choice.file.c_str()));
    }
    m_printer->setResolution(c_resolution);
    m_printer->setPageOrientation(choice.landscape ? QPageLayout::Landscape : QPageLayout::Portrait);
    m_printer->setColorMode(choice.inColor ? QPrinter::Color : QPrinter::GrayScale);
    m_printer->setCopyCount(max(1, choice.copies));
    const QRectF page = m_printer->pageRect(QPrinter::DevicePixel);
    m_size = {static_cast<LONG>(page.width()), static_cast<LONG>(page.height())};
}

PrintJob::~PrintJob() {
    Abort();
}

bool PrintJob::IsValid() const {
    return m_printer && m_printer->isValid() && m_size.cx > 0 && m_size.cy > 0;
}

int PrintJob::Resolution() const {
    return c_resolution;
}

bool PrintJob::Begin(const std::string& name, const std::string& file) {
    if (m_painter)
        return false;
    m_printer->setDocName(FromGbk(name));
    if (!file.empty()) {
        m_printer->setOutputFormat(QPrinter::PdfFormat);
        m_printer->setOutputFileName(QString::fromLocal8Bit(file.c_str()));
    }
    m_painter = std::make_unique<QPainter>();
    m_firstPage = true;
    if (m_painter->begin(m_printer.get()))
        return true;
    m_painter.reset();
    return false;
}

bool PrintJob::PrintPage(const Pixels& page) {
    if (!m_painter || (!m_firstPage && !m_printer->newPage()))
        return false;
    m_firstPage = false;
    // As a photograph a page of text would be blurred.
    m_painter->setRenderHint(QPainter::LosslessImageRendering);
    m_painter->drawImage(QPoint(0, 0), ImageOf(page).convertToFormat(QImage::Format_RGB32));
    return true;
}

bool PrintJob::End() {
    const bool ended = m_painter && m_painter->end();
    m_painter.reset();
    return ended;
}

void PrintJob::Abort() {
    if (!m_painter)
        return;
    m_printer->abort();
    m_painter->end();
    m_painter.reset();
}

std::vector<std::string> PrinterNames() {
    std::vector<std::string> names;
    for (const QString& name : QPrinterInfo::availablePrinterNames())
        names.push_back(text::Utf8ToGbk(name.toUtf8().toStdString()));
    const std::string usual = text::Utf8ToGbk(QPrinterInfo::defaultPrinterName().toStdString());
    std::stable_partition(names.begin(), names.end(), [&](const std::string& name) { return name == usual; });
    return names;
}

HDC OpenPrinter(const PrinterChoice& choice) {
    auto print = std::make_unique<PrintJob>(choice);
    if (!print->IsValid())
        return nullptr;
    auto* const context = new Context;
    context->isMemory = true;  // ended by DeleteDC
    context->opaque = true;
    context->pixels = MakePixels(print->PageSize().cx, print->PageSize().cy);
    context->pixels->Fill(0xFFFFFFFF);
    context->print = std::move(print);
    context->SetVisible(context->pixels->Bounds());
    return static_cast<HDC>(Enter(context));
}

}  // namespace gdi

using namespace gdi;

HDC CreateDC(LPCSTR driver, LPCSTR device, LPCSTR, const void*) {
    if (!driver || std::strcmp(driver, "DISPLAY") != 0)
        return OpenPrinter({device ? device : "", "", false, true, 1});
    return CreateCompatibleDC(nullptr);
}

namespace {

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
    FindContext(dc)->pixels->Fill(0xFFFFFFFF);
    return 1;
}

int EndPage(HDC dc) {
    PrintJob* const print = JobOf(dc);
    return print && print->PrintPage(*FindContext(dc)->pixels) ? 1 : -1;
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
