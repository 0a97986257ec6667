#pragma once

// Texts of variable length, each once. For the library's own sources.

#include <functional>
#include <string>
#include <unordered_map>

#include "corpa/store/store.h"

struct drStoredText_s : model::store::RecordOf<drStoredText_s, 331> {
    std::string text;
    int users = 0;
    void Visit(model::store::FieldVisitor_i&) override;
};

namespace drawings {

class TextIndex_c : model::store::StoreListener_i {  // finds the row of a text
public:
    explicit TextIndex_c(model::store::Store_c& store) : store(store) { store.AddListener(this); }
    ~TextIndex_c() override { store.RemoveListener(this); }
    int Find(const std::string& text);  // 0 none

private:
    void OnChange(const model::store::Change_s&) override;
    void OnReload() override { known = false; }
    model::store::Store_c& store;
    std::unordered_map<std::string, int> ids;
    bool known = false;
};

class DrawingDb_c;
void visitTexts(model::store::Record_s&, const std::function<void(int&)>&);  // each identifier of a text that the record holds
int shareText(const DrawingDb_c& from, int text, DrawingDb_c& to);           // for a copy of its user; 0 when there is none

class CopiedTexts_c {  // for as long as a copied record is in use: it may take other texts, and the original keeps its own
public:
    explicit CopiedTexts_c(model::store::Record_s& copy);
    ~CopiedTexts_c();
    CopiedTexts_c(const CopiedTexts_c&) = delete;
    CopiedTexts_c& operator=(const CopiedTexts_c&) = delete;

private:
    model::store::Record_s& copy;
};

}  // namespace drawings
