#include "base/tools/xml_helpers.h"

#include <cstring>

#include "base/tools/code_page.h"

std::string XmlGetAttributeString(const tinyxml2::XMLElement* element, const char* name, const std::string& otherwise) {
    const char* const value = element && name ? element->Attribute(name) : nullptr;
    return value && *value ? StdStringUtf8ToAnsi(value) : otherwise;
}

std::string XmlGetText(const tinyxml2::XMLElement* element) {
    const tinyxml2::XMLNode* const first = element ? element->FirstChild() : nullptr;
    return first && first->ToText() ? StdStringUtf8ToAnsi(first->Value()) : "";
}

void XmlSetAttributeString(tinyxml2::XMLElement* element, const char* name, const std::string& value) {
    if (element && name) element->SetAttribute(name, StdStringAnsiToUtf8(value).c_str());
}

void XmlSetAttributeInt(tinyxml2::XMLElement* element, const char* name, int value) {
    XmlSetAttributeString(element, name, std::to_string(value));
}

bool XmlAppendText(tinyxml2::XMLDocument* document, tinyxml2::XMLNode* parent, const std::string& text) {
    tinyxml2::XMLText* const node = document && parent ? document->NewText(StdStringAnsiToUtf8(text).c_str()) : nullptr;
    return node && parent->InsertEndChild(node);
}

namespace tinyxml2::tools {

XMLPrinter::XMLPrinter(std::ostream& stream, bool compact) : stream(stream), isCompact(compact) {}
XMLPrinter::~XMLPrinter() { stream.flush(); }

bool XMLPrinter::VisitEnter(const XMLDocument& document) {
    hasEntities = document.ProcessEntities();
    PushHeader(document.HasBOM(), false);
    return true;
}

bool XMLPrinter::VisitEnter(const XMLElement& element, const XMLAttribute* attribute) {
    OpenElement(element.Name());
    for (; attribute; attribute = attribute->Next()) PushAttribute(attribute->Name(), attribute->Value());
    return true;
}

bool XMLPrinter::VisitExit(const XMLElement&) {
    CloseElement();
    return true;
}

bool XMLPrinter::Visit(const XMLText& text) {
    PushText(text.Value(), text.CData());
    return true;
}

bool XMLPrinter::Visit(const XMLComment& comment) {
    PushComment(comment.Value());
    return true;
}

bool XMLPrinter::Visit(const XMLDeclaration& declaration) {
    PushDeclaration(declaration.Value());
    return true;
}

bool XMLPrinter::Visit(const XMLUnknown& unknown) {
    PushUnknown(unknown.Value());
    return true;
}

void XMLPrinter::PushHeader(bool writeByteOrderMark, bool writeDeclaration) {
    if (writeByteOrderMark) stream << "\xEF\xBB\xBF";
    if (writeDeclaration) PushDeclaration("xml version=\"1.0\"");
}

void XMLPrinter::OpenElement(const char* name) {
    BeginItem() << '<' << name;
    openElements.emplace_back(name);
    isTagOpen = true;
}

void XMLPrinter::PushAttribute(const char* name, const char* value) {
    stream << ' ' << name << "=\"";
    Escape(value, "\"&<");
    stream << '"';
}

void XMLPrinter::CloseElement(bool) {
    if (openElements.empty()) return;
    if (isTagOpen)
        stream << "/>";
    else
        stream << "</" << openElements.back() << '>';
    isTagOpen = false;
    openElements.pop_back();
    EndLine();
}

void XMLPrinter::PushText(const char* text, bool cdata) {
    BeginItem();
    if (cdata)
        stream << "<![CDATA[" << text << "]]>";
    else
        Escape(text, "&<>");
    EndLine();
}

void XMLPrinter::PushComment(const char* comment) {
    BeginItem() << "<!--" << comment << "-->";
    EndLine();
}

void XMLPrinter::PushDeclaration(const char* declaration) {
    BeginItem() << "<?" << declaration << "?>";
    EndLine();
}

void XMLPrinter::PushUnknown(const char* content) { BeginItem() << "<!" << content << '>'; }

std::ostream& XMLPrinter::BeginItem() {
    if (isTagOpen) {
        stream << '>';
        EndLine();
    }
    isTagOpen = false;
    return stream;
}

void XMLPrinter::Escape(const char* text, const char* special) {
    while (text && *text) {
        const size_t plain = hasEntities ? std::strcspn(text, special) : std::strlen(text);
        stream.write(text, static_cast<std::streamsize>(plain));
        text += plain;
        if (*text) {
            stream << (*text == '"' ? "&quot;" : *text == '&' ? "&amp;" : *text == '<' ? "&lt;" : "&gt;");
            ++text;
        }
    }
}

void XMLPrinter::EndLine() {
    if (!isCompact) stream << "\r\n";
}

}  // namespace tinyxml2::tools
