/*
 * Writes rows of NC file settings out as an XML text and reads such a text back into rows. Both
 * directions rely on the same attribute names and nesting, so a change to one has to be made in
 * the other. MakeText replaces the text and the rows held, while ParseText adds to the rows and
 * leaves the text alone.
 */
#include "fabrication/dialogs/nc_settings_names.h"

#include <tinyxml2.h>

#include "base/tools/xml_helpers.h"
#include "fundora/text.h"

constexpr char root[] = "SettingsName";
constexpr size_t longestName = 62;

bool ncSettingsName_ci::MakeText(const std::string& name, const ncSettingsRows_t& from) {
    tinyxml2::XMLDocument document;
    document.InsertEndChild(document.NewDeclaration("xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"no\""));
    document.InsertEndChild(document.NewUnknown((std::string("DOCTYPE ") + root).c_str()));
    tinyxml2::XMLElement* const all = document.NewElement(root);
    document.InsertEndChild(all);
    for (const dia_nc_file_settings_table_t& row : from) {
        // A wrapper with the root's own name goes round each Element; ParseText steps from wrapper
        // to wrapper and looks inside for it.
        tinyxml2::XMLElement *outer = document.NewElement(root), *element = document.NewElement("Element");
        element->SetAttribute("name", name.c_str());
        element->SetAttribute("value", row.create);
        element->SetAttribute("popmark", row.pop_marks);
        element->SetAttribute("scribing", row.scribing);
        element->SetAttribute("label", row.settings_name);
        outer->InsertEndChild(element);
        all->InsertEndChild(outer);
    }
    tinyxml2::XMLPrinter printer;
    document.Print(&printer);
    text = printer.CStr();
    rows = from;
    return true;
}

bool ncSettingsName_ci::ParseText(const std::string& from) {
    if (from.empty()) return false;
    tinyxml2::XMLDocument document;
    if (document.Parse(from.c_str(), from.size()) != tinyxml2::XML_SUCCESS) return true;
    // The declaration and the DOCTYPE come before the root, so the root is the last child. If
    // something other than an element stands there, no rows are read.
    const tinyxml2::XMLNode* last = document.LastChild();
    const tinyxml2::XMLElement* const all = last ? last->ToElement() : nullptr;
    for (auto* outer = all ? all->FirstChildElement() : nullptr; outer; outer = outer->NextSiblingElement()) {
        const tinyxml2::XMLElement* const element = outer->LastChildElement();
        if (!element || XmlGetAttributeString(element, "name", "").empty()) continue;
        // A missing attribute reads as an empty string, which atoi turns into 0.
        const auto number = [&](const char* name) { return std::atoi(XmlGetAttributeString(element, name, "").c_str()); };
        // both_marks stays 0 here; ApplyRows works it out from the other two.
        dia_nc_file_settings_table_t row{number("value"), number("popmark"), number("scribing")};
        tools::CopyUtf8(std::span(row.settings_name).first(longestName + 1), XmlGetAttributeString(element, "label", ""));
        rows.push_back(row);
    }
    return true;
}
