#pragma once

// A template as it stands in its file. For the engine's own sources. File format: README of data/templates.

#include <memory>
#include <nlohmann/json.hpp>
#include <string>
#include <vector>

#include "wenta/formula.h"
#include "wenta/template.h"

namespace Wenta {

struct Format_s {       // how a value is written
    int width = 0;      // characters; 0 as long as it is
    char align = 0;     // '<' '>' '^'; 0: numbers right, texts left
    int decimals = -1;  // -1: none asked for
    std::string quantity, unit, accuracy;
};

class Component_c;

class Element_c final : public DtElement {
public:
    int GetId() override { return id; }
    int GetKind() override { return kind; }
    int GetValue(int code, DtValue*) override;
    int GetValue(const char* name, DtValue*) override;
    int DataType() const;

    int id = 0, kind = DT_VALUE;
    Component_c* component = nullptr;
    std::string text;  // of texts; of values the formula as written
    Formula_c formula;
    Format_s format;
    double x = 0, y = 0, width = 0, height = 0;
    nlohmann::json source;  // with every key of the file

    double Number(const char* key, double otherwise = 0) const;
    std::string Text(const char* key, const char* otherwise = "") const;
};

struct Piece_s {  // of a text line
    std::string text;
    Element_c* field = nullptr;  // in place of the text
};
using Line_t = std::vector<Piece_s>;

struct SortKey_s {
    std::string name;
    bool descending = false;
};

class Component_c final : public DtComponent {
public:
    int GetId() override { return id; }
    int GetKind() override { return kind; }
    DtComponent* GetFirstChild() override {
        next = 0;
        return GetNextChild();
    }
    DtComponent* GetNextChild() override { return next < rows.size() ? rows[next++].get() : nullptr; }
    int GetValue(int code, DtValue*) override;
    int GetValue(const char* name, DtValue*) override;
    bool IsRow() const { return kind == DT_ROW; }

    int id = 0, kind = DT_ROW;
    Component_c* parent = nullptr;
    std::vector<std::unique_ptr<Component_c>> rows;  // below this one
    std::string content;
    std::vector<Line_t> lines;                         // of text templates
    std::vector<std::unique_ptr<Element_c>> elements;  // of both
    double width = 0, height = 0;
    std::vector<SortKey_s> sort;
    Formula_c rule;
    bool combine = false, hidden = false, summary = false, newPage = false, keepTogether = false;
    int columns = 1, minRows = 0;
    std::string fill = "down";
    nlohmann::json source;

private:
    size_t next = 0;
};

class Template_c final : public DtTemplate {
public:
    // Null: `error` tells line and reason.
    static std::unique_ptr<Template_c> Read(const std::string& text, std::string& error);
    static bool ReadVersion(const std::string& text, double& version);

    int GetId() override { return id; }
    bool IsGraphical() override { return graphical; }
    int SetHandler(DtHandlerInterface* h) override {
        handler = h;
        return 0;
    }
    DtComponent* GetFirstComponent() override {
        next = 0;
        return GetNextComponent();
    }
    DtComponent* GetNextComponent() override { return next < components.size() ? components[next++].get() : nullptr; }
    DtComponent* GetComponent(int) override;
    DtElement* GetElement(int) override;
    int GetRowInPage() override { return rowInPage; }
    int GetValue(int code, DtValue*) override;
    int ResetRows() override {
        ++changes;
        return 0;
    }
    int ResetLayout() override {
        ++changes;
        return 0;
    }
    Component_c* Find(int kind);  // a header or footer; null: it has none

    int id = 0;
    bool graphical = false;
    double width = 0, pageHeight = 0, laidOutHeight = 0;
    bool needsRows = false;
    std::vector<std::unique_ptr<Component_c>> components;  // in the order of the file
    std::vector<Component_c*> allComponents;               // by identifier, from 1
    std::vector<Element_c*> allElements;
    DtHandlerInterface* handler = nullptr;
    int rowInPage = 0;
    int changes = 0;  // raised when what a run has collected is void

private:
    size_t next = 0;
};

}  // namespace Wenta
