/*
 * Fits GBK texts into a width that the caller measures. Both functions first split the text into
 * whole characters, so that no cut falls inside one of two bytes.
 */
#include "reports/analysis/TextFitting.h"

#include <algorithm>

#include "platform/text/Gbk.h"

static std::vector<std::string> CharactersOf(const std::string& text) {
    std::vector<std::string> characters;
    const char* const end = text.data() + text.size();
    // The step is the size of the character just added, so CharBytes must return at least 1.
    for (const char* at = text.data(); at < end; at += characters.back().size())
        characters.emplace_back(at, text::CharBytes(at, end));
    return characters;
}

std::string TruncateTextToWidth(const std::string& text, int limit, const TextWidth& widthOf) {
    if (widthOf(text) <= limit)
        return text;
    std::string taken;
    // The dots are counted from the start; if they alone are too wide, they are still returned.
    int width = widthOf("...");
    for (const std::string& character : CharactersOf(text)) {
        if ((width += widthOf(character)) > limit)
            break;
        taken += character;
    }
    return taken + "...";
}

static bool ClosesPhrase(const std::string& character) {
    constexpr const char* marks[] = {";", "。", ".", "、", "，", ",", ")"};
    return std::ranges::find(marks, character) != std::end(marks);
}

std::vector<std::string> WrapTextToLines(const std::string& text, int limit, const TextWidth& widthOf) {
    const std::vector<std::string> characters = CharactersOf(text);
    std::vector<std::string> lines;
    int width = 0;
    for (size_t i = 0; i < characters.size();) {
        std::string piece = characters[i++];
        if (i < characters.size() && ClosesPhrase(characters[i]))
            piece += characters[i++];
        // A piece wider than the limit still gets a line, so the loop always ends.
        if (lines.empty() || width + widthOf(piece) > limit) {
            lines.emplace_back();
            width = 0;
        }
        lines.back() += piece;
        width += widthOf(piece);
    }
    return lines;
}
