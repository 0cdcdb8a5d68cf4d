// chart [--play | --server HOST:PORT] 600000.SH [PERIOD] PICTURE.png
// Draws a security as the client's chart module shows it, with the formulas and settings of the installation.
#include <cstdio>
#include <filesystem>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

#include "diagram/foundation/DrawBase.h"
#include "drivers/NoDisplay.h"
#include "drivers/quotes/Market.h"
#include "formula/Calcora.h"
#include "outside/hostora/ModulePluginMgr.h"
#include "platform/display/Application.h"
#include "platform/gdi/Picture.h"
#include "platform/mfc/Dc.h"
#include "platform/system/Module.h"
#include "platform/system/Wait.h"
#include "platform/text/Convert.h"

namespace {

// Size of the diagram's rectangle and of the bitmap it is drawn on; the two must agree, or the
// picture is cut or partly empty.
constexpr int c_width = 1600, c_height = 900;
constexpr char c_usage[] =
    "usage: chart [--play | --server HOST:PORT] 600000.SH [PERIOD] PICTURE.png\n"
    "PERIOD: minutes (the day's chart), minute1, minute5, minute15, minute30, minute60, minute120, day (the default),\n"
    "week, month, quarter, year; or its \"tech_type\" in layouts, as 130 for days";

// Accepts a period by name or by its number written out, so "day" and "130" both give 130.
// Anything else throws, with the usage in the message.
int TechTypeOf(const std::string& period) {
    static constexpr std::pair<const char*, int> c_types[] = {
        {"minutes", 1},     {"minute1", 34}, {"minute5", 50}, {"minute15", 66}, {"minute30", 82}, {"minute60", 98},
        {"minute120", 114}, {"day", 130},    {"week", 146},   {"month", 162},   {"quarter", 178}, {"year", 194}};
    for (const auto& [name, type] : c_types) {
        if (period == name || period == std::to_string(type))
            return type;
    }
    throw std::runtime_error("unknown period: " + period + "\n" + c_usage);
}

// Gets a diagram from the factory that the module exports. A missing module, export or diagram
// throws, so the caller never gets null; it has to call Release on the result.
IDrawBase* MakeDiagram(const char* name) {
    const ModuleRecord* module = IModulePluginMgr::getInstance()->LoadModule("Candora");
    if (!module)
        throw std::runtime_error(GetModuleError());
    const auto make = GetProcAddress<IDrawBase*(const char*)>(module->module, "GetDiagramInstance");
    IDrawBase* diagram = make ? make(name) : nullptr;
    if (!diagram)
        throw std::runtime_error("no such diagram");
    return diagram;
}

// The formulas are initialized first when their service exists, then the diagram gets its type,
// rectangle and security before data is requested. Drawing goes to a bitmap in memory, which is
// saved as PNG.
void DrawChart(const common::CodeProperty& code, int techType, const std::string& file) {
    auto* formulas =
        static_cast<ICalcoraMng*>(IModulePluginMgr::getInstance()->GetServiceObject("Calcora.CalcoraMng", nullptr));
    if (formulas)
        formulas->Initialize();
    IDrawBase* diagram = MakeDiagram("Candora");
    CDrawBaseParam param;
    param.SetInt("tech_type", techType);
    diagram->Create(&param);
    diagram->SetRect({0, 0, c_width, c_height});
    diagram->SetCodeProperty(&code);
    diagram->GetRequestData(nullptr, &code, TRUE);
    // The condition is never true, so this waits out its whole limit. The picture shows what has
    // arrived by then.
    waits::Until([] { return false; }, 3000);  // bars, then their indicators

    CClientDC screen(nullptr);
    CDC memory;
    CBitmap bitmap;
    memory.CreateCompatibleDC(&screen);
    bitmap.CreateCompatibleBitmap(&screen, c_width, c_height);
    CBitmap* old = memory.SelectObject(&bitmap);
    diagram->Draw(&memory);
    diagram->DrawOverlay(&memory);
    // Puts the first bitmap back, so that the drawn one is free of the device context when the
    // image is made from it.
    memory.SelectObject(old);
    diagram->Release();
    CxImage image;
    image.CreateFromHBITMAP(bitmap);
    if (!image.Save(file.c_str(), CXIMAGE_FORMAT_PNG))
        throw std::runtime_error("cannot write " + file);
}

// Options are taken off the front, --play before --server, so that two or three words remain.
// Errors end here as a message and exit code 1.
int Run(std::vector<std::string> words) {
    std::string server;
    const bool play = !words.empty() && words[0] == "--play";
    if (play)
        words.erase(words.begin());
    if (words.size() > 1 && words[0] == "--server") {
        server = words[1];
        words.erase(words.begin(), words.begin() + 2);
    }
    try {
        if (words.size() < 2 || words.size() > 3)
            throw std::runtime_error(c_usage);
        // Checked before the market is set up, so a misspelt period fails at once.
        const int techType = TechTypeOf(words.size() == 3 ? words[1] : "day");
        // The platform would seek a relative name in the copy of the installation.
        const std::string file = text::Utf8ToGbk(std::filesystem::absolute(words.back()).string());
        // Stays in scope until the chart is drawn, since the diagram's data is requested during
        // that call.
        const Market market(server, play);
        DrawChart(market.find(words[0]), techType, file);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}

}  // namespace

int main(int argc, char** argv) {
    DoWithoutDisplay();
    // The words start after the program's name, so words[0] is the first argument.
    return display::RunApplication(argc, argv, [&] { return Run({argv + 1, argv + argc}); });
}
