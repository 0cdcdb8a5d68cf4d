/*
 * Finds the default settings document for a number. The number leads through a table to a file
 * name, EmbeddedFile supplies the bytes, and a marked document is packed before it goes out.
 */
#include "lang/Documents.h"

#include <algorithm>
#include <iterator>

#include "lang/EmbeddedFiles.h"
#include "outside/sharedon/PackedText.h"

namespace {

struct Document {
    UINT id;
    const char* file;
    // Set for documents that are embedded plain but handed out packed.
    bool isPacked = false;
};

// Menus and layouts have a number for each edition.
constexpr Document DOCUMENTS[] = {
    {3017, "KZRColor.xml"},      {3022, "KZRFont.xml"},        {3023, "KZRSystem.xml"},
    {3024, "ReportColumn.xml"},  {3025, "DispColumn.xml"},     {3026, "ReportTab.xml"},
    {3027, "Server.xml"},        {3042, "Keyboard.xml"},       {3061, "DockManager.xml"},
    {3095, "TechKLine.xml"},     {3150, "Information.xml"},    {3159, "OptionMonitorConfig.xml"},
    {3162, "SelfBlocks.xml"},    {3163, "QuoteRightForm.xml"}, {3164, "VQSafe.xml", true},
    {3166, "MenuBar.xml"},       {3169, "MenuBar.xml"},        {3172, "MenuBar.xml"},
    {3173, "MenuBar.xml"},       {3174, "MenuBar.xml"},        {3175, "MenuBar.xml"},
    {3176, "MenuBar.xml"},       {3179, "MenuBar.xml"},        {3181, "MenuBar.xml"},
    {3183, "MenuBar.xml"},       {3154, "DiagramLayout.xml"},  {3171, "DiagramLayout.xml"},
    {3177, "DiagramLayout.xml"}, {3178, "DiagramLayout.xml"},  {3180, "DiagramLayout.xml"},
    {3182, "DiagramLayout.xml"}, {3184, "DiagramLayout.xml"},
};

}  // namespace

bool DefaultDocument(UINT id, std::string& document) {
    // Numbers are unique in the table but files are not: 3166 and 3169 both lead to MenuBar.xml.
    // An unknown number leaves the caller's string untouched.
    const auto found =
        std::find_if(std::begin(DOCUMENTS), std::end(DOCUMENTS), [&](const Document& one) { return one.id == id; });
    if (found == std::end(DOCUMENTS))
        return false;
    document = EmbeddedFile(found->file);
    if (found->isPacked)
        document = packed::Pack(document);
    // An empty result counts as no document, though the caller's string has been overwritten by
    // then.
    return !document.empty();
}
