#pragma once

#include <json/json.h>

#include <map>
#include <string>
#include <vector>

#include "skin/draw/Sheet.h"

using Attributes = std::vector<std::pair<std::string, std::string>>;
Attributes operator+(Attributes first, const Attributes& second);
std::string Tag(const std::string& name, const Attributes& attributes);

// The skin in the making: its table of colours and icons, and the pictures and elements so far.
// Colours are named "face" (paper side) or "market.face"; a name that the table lacks throws.
class Skin {
public:
    Skin(const std::string& tableFile, std::string folder);

    Argb operator[](const std::string& color) const;
    Icon IconOf(const std::string& name) const;

    // Writes the picture and answers its id.
    std::string Picture(const std::string& id, const Sheet& sheet);
    // In `attributes` a colour is "#" and its name. `children` are tags.
    void Element(const std::string& kind, const std::string& id, const Attributes& attributes,
                 const std::string& children = {});
    void WriteFile(const std::string& name, const std::string& bytes) const;
    void WriteDocument() const;

private:
    void CheckColors(const std::string& tags) const;

    const std::string m_folder;
    Json::Value m_table;
    std::map<std::string, Argb> m_colors;
    std::map<std::string, std::string> m_images;
    std::string m_elements;
};

void AddButtons(Skin& skin);
void AddTexts(Skin& skin);
void AddFields(Skin& skin);
void AddLists(Skin& skin);
void AddBars(Skin& skin);
void AddWindows(Skin& skin);
void AddMenus(Skin& skin);
void AddLoosePictures(Skin& skin);
void AddGuides(Skin& skin);

void DrawLogo(const Skin& skin, Sheet& sheet, double x, double y, double height);
