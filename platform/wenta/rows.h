#pragma once

// The rows of one run: asked for once, linked, filtered, sorted, combined, with their values. For the engine's own sources.

#include <map>
#include <memory>
#include <span>
#include <string>
#include <unordered_set>
#include <vector>

#include "wenta/content.h"

namespace Wenta {

struct Row_s {
    Component_c* component = nullptr;
    int key = 0, parentKey = -1;
    Row_s* parent = nullptr;
    std::vector<Row_s*> children;                       // in order; also those that are combined or hidden
    std::vector<Row_s*> printed;                        // of the children
    std::vector<Row_s*> copies;                         // rows for which it stands, itself among them
    bool sumsUp = false;                                // one row for the whole group
    std::vector<std::pair<int, const Held_t*>> values;  // by the numbers of their questions
};

class Rows_c {
public:
    explicit Rows_c(Template_c&);  // asks the handler

    std::string Print(Element_c&, Row_s*, bool* isNumber = nullptr);  // null: in a header or footer
    Held_t Ask(Element_c* field, Component_c&, Row_s*, const std::string& name);
    const std::vector<Row_s*>& All() const { return top.children; }  // top rows, of all components
    const std::vector<Row_s*>& Printed() const { return top.printed; }

    int pageCount = 0;

private:
    friend class RowNames_c;
    void Sort(std::span<Row_s*>, Component_c&, size_t key = 0);
    void Arrange(Row_s& parent);
    void AskAhead(std::span<Row_s* const> alike);  // rows of one component
    int QuestionOf(const Element_c* field, const std::string& name);
    const Held_t& AskHandler(Element_c* field, Component_c&, Row_s*, const std::string& name);  // once for each row
    const Held_t& AskHandler(int question, Element_c* field, Component_c&, Row_s*);
    int OwnNumber(Row_s&);                         // as if it stood alone
    std::string Signature(Row_s&);                 // equal for rows that look the same
    bool AnswersLike(const Row_s& other, Row_s&);  // then it looks like it, too

    Template_c& t;
    std::vector<std::unique_ptr<Row_s>> rows;
    std::unordered_set<Held_t> answers;                     // many rows have few different ones: each stands here once
    std::map<std::pair<std::string, int>, int> questions;   // name and data type → number
    std::vector<std::pair<std::string, Element_c*>> asked;  // by these numbers, with the field that was the first to ask
    int ofNumber = -1;                                      // how many objects a row stands for: asked for most
    Row_s top;
    int depth = 0, copies = 0;
    bool comparing = false;  // what counts rows is left out,
    bool counts = false;     // and has been asked for
};

}  // namespace Wenta
