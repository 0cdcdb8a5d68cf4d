// The module's own documents, built into it. They are written in UTF-8 whatever their readers use.
#include <string>

#include "config/core/Services.h"

// The assembler copies the file into read-only data between two labels, and the asm names tie the
// C++ declarations to them. The zero byte comes after the end label, so it does not count as part
// of the document. The file must be there when the module is built.
#define EMBED_DOCUMENT(name, file)                                                               \
    asm(".pushsection .rodata\n" #name "_begin:\n.incbin \"" FORMULA_RESOURCES file "\"\n" #name \
        "_end:\n.byte 0\n.popsection\n");                                                        \
    extern const char name##_begin[] asm(#name "_begin");                                        \
    extern const char name##_end[] asm(#name "_end")

namespace {

EMBED_DOCUMENT(document_help, "FunctionHelp.xml");
EMBED_DOCUMENT(document_index, "FormulaIndex.xml");
EMBED_DOCUMENT(document_settings, "FormulaCfg.xml");

struct Document {
    int id;
    const char* begin;
    const char* end;
};

// Callers ask by these numbers; CSpecialNames, for one, loads its settings as 142.
const Document DOCUMENTS[] = {
    {134, document_help_begin, document_help_end},
    {138, document_index_begin, document_index_end},
    {142, document_settings_begin, document_settings_end},
};

}  // namespace

// Constant initialization makes the logger ready before constructors of global objects run, in
// whatever order those come.
constinit CQXLoggerWrapper g_logger("Calcora");

ILexicana* LanguageService() {
    return nullptr;
}

std::string ResourceText(int id, bool& present) {
    for (const Document& document : DOCUMENTS) {
        // Set on each pass, so it ends false for an unknown id and tells that case from an empty
        // document.
        present = document.id == id;
        if (present)
            return std::string(document.begin, document.end);
    }
    return {};
}
