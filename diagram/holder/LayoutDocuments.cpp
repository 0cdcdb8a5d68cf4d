/*
 * Finds and assembles the XML that describes pages. Two documents are kept side by side, one from
 * the installation's folder and one from the program's resources, both chosen by edition.
 * LoadLayoutDocuments has to run before FindLayoutNode or BuildLayoutDocument can find anything,
 * and nodes from FindLayoutNode end with ReleaseLayoutDocuments. BuildLayoutDocument copies, so
 * its result outlives them. ListPages reads a pair of its own and leaves the shared one alone.
 */
#include "diagram/holder/LayoutDocuments.h"

#include <memory>

#include "diagram/holder/DiagramFactory.h"
#include "diagram/holder/Services.h"
#include "helpers/text/Programs.h"
#include "helpers/text/Texts.h"
#include "lang/Lexicana.h"
#include "outside/sharedon/VersionDefine.h"
#include "outside/sharedon/XmlHelper.h"
#include "platform/system/Files.h"
#include "platform/text/Convert.h"

namespace {

struct Source {
    int edition;
    const char* file;
    UINT resource;
};

constexpr Source c_sources[] = {
    {4, "DiagramLayout_AMBREL.xml", 3171},  {5, "DiagramLayout_TESMIR.xml", 3177},
    {6, "DiagramLayout_SORVANE.xml", 3178}, {7, "DiagramLayout_VALTRI.xml", 3180},
    {8, "DiagramLayout_QUARRO.xml", 3182},  {9, "DiagramLayout_DRAVON.xml", 3184},
};
// Used for an edition that the table lacks; its own edition number is not compared.
constexpr Source c_otherEditions{0, "DiagramLayout.xml", 3154};

struct Documents {
    TiXmlDocument installed;
    TiXmlDocument standard;
};

// Null before loading and after release; the lookups then answer that there is no such page.
std::unique_ptr<Documents> s_documents;

const Source& SourceOfEdition() {
    const int edition = IVersionDefine::instance()->GetEdition();
    for (const Source& source : c_sources) {
        if (source.edition == edition)
            return source;
    }
    return c_otherEditions;
}

const TiXmlElement* Descend(const TiXmlDocument& document, const CStringArray& names) {
    const TiXmlElement* element = document.RootElement();
    // Once a name is missing the element stays null for the rest of the path. An unloaded document
    // has no root and ends the same way.
    for (const CString& name : names)
        element = element ? element->FirstChildElement(name.GetString()) : nullptr;
    return element;
}

std::unique_ptr<Documents> ReadDocuments() {
    auto documents = std::make_unique<Documents>();
    const Source& source = SourceOfEdition();
    if (auto* language = FindService<ILexicana>("Lexicana.CLexicana")) {
        if (char* text = language->LoadXml(source.resource)) {
            XmlHelper::Parse(text, documents->standard);
            // The buffer came from LoadXml and goes back to the same service, after parsing has
            // copied what it needs.
            language->FreeBuffer(text, TRUE);
        }
    }
    std::string text;
    const CString file = CString("public\\layout\\diagram\\") + source.file;
    // A missing file is normal and passes in silence; one that is there but cannot be parsed is
    // logged.
    if (files::Read(file, text) && !XmlHelper::Parse(text, documents->installed))
        theLog.Error("%s is no XML document", file);
    return documents;
}

const TiXmlElement* Find(const Documents& documents, const CString& path) {
    CStringArray names;
    // Without names Descend would return the root itself as if it were a page.
    if (SplitString(path, "/", names) == 0)
        return nullptr;
    const TiXmlElement* installed = Descend(documents.installed, names);
    // The choice is made for each path: an installed file that holds a single page replaces that
    // page and leaves the others to the standard document.
    return installed ? installed : Descend(documents.standard, names);
}

// The element that holds the page's regions: its own, or that of its template.
const TiXmlElement* FindPage(const Documents& documents, CString path) {
    constexpr int longestChainOfTemplates = 8;  // one that names itself has no end
    // Steps 0 to 8 make nine lookups: the page itself and up to eight templates. If the ninth
    // element still names a template, the answer is null.
    for (int step = 0; step <= longestChainOfTemplates; ++step) {
        const TiXmlElement* element = Find(documents, path);
        const char* reused = element ? element->Attribute("template") : nullptr;
        if (!reused || !*reused)
            return element;
        // Templates are looked up by path too, so an installed template can serve a page of the
        // standard document.
        path = CString("Template/") + reused;
    }
    return nullptr;
}

bool AreDiagramsInstalled(const TiXmlElement& element) {
    const char* location = element.Attribute("location");
    // A diagram without a location counts as not installed. Other elements are judged by their
    // children, so one missing diagram anywhere below rules out the whole page.
    if (element.ValueStr() == "Diagram")
        return location && CDiagramFactory::IsInstalled(location);
    for (const TiXmlElement* child = element.FirstChildElement(); child; child = child->NextSiblingElement()) {
        if (!AreDiagramsInstalled(*child))
            return false;
    }
    return true;
}

}  // namespace

void LoadLayoutDocuments() {
    s_documents = ReadDocuments();
}

void ReleaseLayoutDocuments() {
    s_documents = nullptr;
}

const TiXmlElement* FindLayoutNode(const CString& path) {
    return s_documents ? Find(*s_documents, path) : nullptr;
}

bool BuildLayoutDocument(const CString& path, TiXmlDocument& out) {
    const TiXmlElement* page = s_documents ? FindPage(*s_documents, path) : nullptr;
    if (!page)
        return false;
    // Cleared only once the page is found, so a failed call leaves the caller's document as it
    // was.
    out.Clear();
    out.LinkEndChild(new TiXmlDeclaration("1.0", "GB2312", ""));
    auto* root = new TiXmlElement("root");
    // LinkEndChild takes ownership of the new element, so root must not be deleted here.
    out.LinkEndChild(root);
    if (const char* caption = page->Attribute("caption"))
        root->SetAttribute("caption", caption);
    // InsertEndChild stores a copy, so the kept documents stay unchanged. Only child elements are
    // taken over, not comments or text.
    for (const TiXmlElement* child = page->FirstChildElement(); child; child = child->NextSiblingElement())
        root->InsertEndChild(*child);
    return true;
}

std::set<std::string> ListPages() {
    const auto documents = ReadDocuments();
    std::set<std::string> pages;
    for (const TiXmlDocument* document : {&documents->installed, &documents->standard}) {
        // TiXmlHandle passes null along, so a document that is empty or lacks the group just gives
        // no elements. The const_cast serves its constructor; nothing is changed.
        const TiXmlHandle group = TiXmlHandle(const_cast<TiXmlElement*>(document->RootElement())).FirstChild("default");
        const TiXmlElement* element = group.FirstChild("Public").FirstChildElement().ToElement();
        for (; element; element = element->NextSiblingElement()) {
            // Looked up by name again rather than taken from the loop, so that templates and the
            // precedence of the installed file apply. A page in both documents is thus judged
            // alike twice, and the set keeps it once.
            const TiXmlElement* page = FindPage(*documents, CString("default/Public/") + element->Value());
            if (page && page->FirstChildElement("DiagramLayout") && AreDiagramsInstalled(*page))
                pages.insert(element->ValueStr());
        }
    }
    return pages;
}

// For "TechAnalysis" a block leads to "default/BlockDetail/TechAnalysis", a fund or bond to
// "default/Securities/TechAnalysis", and no code at all to "default/Public/TechAnalysis".
CString BuildLayoutPath(const CString& view, const common::CodeID& code) {
    const CString general = "default/Public/" + view;
    if (code.code.empty())
        return general;
    switch (code.type) {
        case common::TYPE_BLOCK:
            return "default/BlockDetail/" + view;
        case common::TYPE_FUND:
        case common::TYPE_BOND:
            return "default/Securities/" + view;
        case common::TYPE_INDEX: {
            if (code.market == common::MARKET_EX)
                return "default/KSV/" + view;
            const CString index = "default/Public/Index/" + view;
            // The one case that checks for the page first: an index without a page of its own
            // falls back to the general one. This needs the loaded documents.
            return FindLayoutNode(index) ? index : general;
        }
    }
    return general;
}

CString ShownCaption(const char* written) {
    CString shown = written;
    if (IsHongKongLocale())
        shown = CString(text::ToTraditional(shown.Str()));
    return shown;
}
