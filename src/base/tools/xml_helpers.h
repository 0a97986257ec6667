#pragma once

// Values in XML documents, and a printer that writes a document to a stream: one item a line, lines end with "\r\n", no indentation.

#include <tinyxml2.h>

#include <ostream>
#include <string>
#include <vector>

std::string XmlGetAttributeString(const tinyxml2::XMLElement*, const char* name, const std::string& otherwise);  // also for an empty one
std::string XmlGetText(const tinyxml2::XMLElement*);  // "" when it does not begin with a text
void XmlSetAttributeString(tinyxml2::XMLElement*, const char* name, const std::string& value);
void XmlSetAttributeInt(tinyxml2::XMLElement*, const char* name, int value);
bool XmlAppendText(tinyxml2::XMLDocument*, tinyxml2::XMLNode* parent, const std::string& text);

namespace tinyxml2::tools {

class XMLPrinter : public tinyxml2::XMLPrinter {  // document.Accept(&printer)
public:
    explicit XMLPrinter(std::ostream& stream, bool compact = false);  // compact: no line ends
    ~XMLPrinter() override;                                           // flushes the stream

    bool VisitEnter(const XMLElement&, const XMLAttribute*) override;
    bool VisitEnter(const XMLDocument&) override;
    bool VisitExit(const XMLElement&) override;
    bool VisitExit(const XMLDocument&) override { return true; }
    bool Visit(const XMLUnknown&) override;
    bool Visit(const XMLComment&) override;
    bool Visit(const XMLText&) override;
    bool Visit(const XMLDeclaration&) override;

    // The same without a document
    void PushHeader(bool writeByteOrderMark, bool writeDeclaration);
    void OpenElement(const char* name);
    void PushAttribute(const char* name, const char* value);
    void PushAttribute(const char* name, const std::string& value) { PushAttribute(name, value.c_str()); }
    void CloseElement(bool = false) override;
    void PushText(const char* text, bool cdata = false);
    void PushComment(const char* comment);
    void PushDeclaration(const char* declaration);
    void PushUnknown(const char* content);

private:
    std::ostream& BeginItem();  // closes a start tag that is still open
    void Escape(const char* text, const char* special);
    void EndLine();

    std::ostream& stream;
    bool isCompact, hasEntities = true;
    bool isTagOpen = false;
    std::vector<std::string> openElements;
};

}  // namespace tinyxml2::tools
