/*
 * Builds a tree of rows from the flat lists of keys that the template's handler returns, then
 * arranges it and answers the formulas that are printed from it. The constructor links rows to
 * parents, and Arrange filters, sorts and merges the children of each row into its printed list.
 * Formulas reach the rows through RowNames_c, which passes names on to Ask and from there to
 * AskHandler, where answers are kept per row. Merging relies on these kept answers and on the
 * comparing flag, which hides quantities while rows are compared. Children have to be arranged
 * before their parents are merged, since a Signature includes the printed children.
 */
#include "wenta/rows.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <tuple>
#include <unordered_map>

#include "fundora/heap.h"
#include "fundora/text.h"
#include "os/text.h"

namespace Wenta {

using namespace std::string_view_literals;

namespace {

// An assembly may be part of another: "ASSEMBLY.NAME" in a row of assemblies tells the one above.
bool IsAboveItsKind(std::string_view content) { return content == "ASSEMBLY" || content == "CAST_UNIT"; }

}  // namespace

class RowNames_c : public Names_i {  // a formula in a row, a header or a footer
public:
    // Without a row the names belong to a header or footer; without a field it serves a rule or a
    // sum, so MAX_FIELD_WIDTH has no answer.
    RowNames_c(Rows_c& rows, Component_c& component, Row_s* row, Element_c* field, bool alone = false)
        : rows(rows), component(component), row(row), field(field), alone(alone) {}

    Held_t Get(const std::string& name) override {
        const size_t prefix = component.content.size();  // "PART.WEIGHT" in a row of parts is its own weight
        const bool own = row && name.size() > prefix + 1 && name[prefix] == '.' && (alone || !IsAboveItsKind(component.content)) &&
                         os::CompareNoCase(std::string_view(name).substr(0, prefix), component.content) == 0;
        // Ask would give the first of the combined rows the total of them all. With three copies
        // of 2 each, the sum would come to 6 + 2 + 2 = 10 instead of 6.
        if (alone && std::string_view(name).substr(own ? prefix + 1 : 0) == "NUMBER") return rows.OwnNumber(*row);
        return rows.Ask(field, component, row, own ? name.substr(prefix + 1) : name);
    }

    // While rows are compared, a childless row that may be combined visits nothing, so the copies
    // gathered so far cannot change its signature.
    void ForEachRow(const std::string& name, const std::function<void(Names_i&)>& each) override {
        if (row && component.combine && !row->sumsUp && row->children.empty()) {  // over those that became one row
            for (Row_s* copy : rows.comparing ? std::vector<Row_s*>() : row->copies) Visit(*copy, each);
            return;
        }
        // A summary row sums its siblings, any other row its children. Arrange gives a summary row
        // at the top a parent, so that it finds its siblings here too.
        const std::vector<Row_s*>& around = !row ? rows.All() : row->sumsUp && row->parent ? row->parent->children : row->children;
        if (AreRows(name))
            Walk(around, ContentOf(name), each);
        else
            for (Row_s* other : around)
                if (!row || !row->sumsUp || other->component == &component) Visit(*other, each);  // it names no rows: those right below
    }

    bool AreRows(const std::string& name) override {
        return std::ranges::any_of(rows.t.allComponents, [content = ContentOf(name)](const Component_c* one) {
            return one->IsRow() && os::CompareNoCase(one->content, content) == 0;
        });
    }

    // A copied field comes as its printed text. A field that names itself gets nothing; longer
    // circles through other fields end at the limits in Print.
    Held_t Copy(const std::string& name) override {
        for (const auto& element : component.elements)
            if (element->Text("id") == name || element->Text("name") == name)
                return element.get() == field ? Held_t() : Held_t(rows.Print(*element, row));
        return {};
    }

private:
    // Without a dot, find gives npos and the whole name is the content: "PART.WEIGHT" and "PART"
    // both give "PART".
    static std::string ContentOf(const std::string& name) { return name.substr(0, name.find('.')); }
    // The names live only for the duration of the call, so the callback must not keep the
    // reference.
    void Visit(Row_s& other, const std::function<void(Names_i&)>& each) {
        RowNames_c names(rows, *other.component, &other, nullptr, true);
        each(names);
    }
    // Goes on below a row that matches, so rows of the same content nested in each other have a
    // turn each.
    void Walk(const std::vector<Row_s*>& list, const std::string& content, const std::function<void(Names_i&)>& each) {
        for (Row_s* other : list) {
            if (os::CompareNoCase(other->component->content, content) == 0) Visit(*other, each);
            Walk(other->children, content, each);
        }
    }

    Rows_c& rows;
    Component_c& component;
    Row_s* row;
    Element_c* field;
    bool alone;  // in a sum, where the rows that it was combined with have their own turn
};

Rows_c::Rows_c(Template_c& t) : t(t) {
    int *keys = nullptr, *components = nullptr, *parents = nullptr, count = 0;
    if (!t.handler) return;
    t.handler->GetRows(&t, &keys, &components, &parents, &count);
    std::unordered_map<int64_t, std::vector<Row_s*>> byPlace;  // component and key → rows
    // The component fills the upper half, the key the lower. The cast to unsigned matters for
    // negative keys: the sign bits of -1 would otherwise overwrite the component.
    const auto place = [](const Component_c* component, int key) { return int64_t(component->id) << 32 | uint32_t(key); };
    std::set<std::tuple<int, int, int>> seen;  // a row below an object that stands under several parents comes once for each of them
    for (int i = 0; i < count && keys && components && parents; ++i) {
        auto* component = static_cast<Component_c*>(t.GetComponent(components[i]));
        if (!component || !component->IsRow()) continue;
        // Only rows below others lose their repeats. If assembly 5 is listed twice at the top,
        // both stay, while its part comes once here and is hung below both further down.
        if (component->parent && !seen.emplace(components[i], keys[i], parents[i]).second) continue;
        Row_s& row = *rows.emplace_back(std::make_unique<Row_s>());
        row.component = component;
        row.key = keys[i];
        row.parentKey = parents[i];
        byPlace[place(component, row.key)].push_back(&row);
    }
    // The count before any copying, from which the limit on copies follows. This local hides the
    // member of the same name.
    const size_t asked = rows.size();
    // Parents before their children: a component's identifier is above that of its parent.
    std::vector<Row_s*> order;
    // Copies made in the loop below do not join this order, but they do enter byPlace, so that
    // rows deeper down find them as parents.
    for (const auto& row : rows) order.push_back(row.get());
    std::ranges::stable_sort(order, {}, [](const Row_s* row) { return row->component->id; });
    for (Row_s* row : order) {
        if (!row->component->parent) {
            top.children.push_back(row);
            continue;
        }
        const auto found = byPlace.find(place(row->component->parent, row->parentKey));
        if (found == byPlace.end()) continue;  // below nothing: never printed
        bool first = true;
        for (Row_s* parent : found->second) {
            Row_s* own = row;
            // The first parent takes the row itself, each further one a copy, which has no
            // children yet because these come later in the order. Copying stops at a limit: 100
            // rows from the handler may grow to 3000.
            if (!first && rows.size() < asked * 20 + 1000) {
                own = rows.emplace_back(std::make_unique<Row_s>(*row)).get();
                // This key has been in the map since the row was read and belongs to another
                // component than the parents being walked, so the loop's iterators stay valid.
                byPlace[place(own->component, own->key)].push_back(own);
            }
            first = false;
            own->parent = parent;
            parent->children.push_back(own);
        }
    }
    Arrange(top);
}

// Each key divides the rows that the keys before it have left equal. Lists have many rows and few values: only those are compared.
void Rows_c::Sort(std::span<Row_s*> list, Component_c& component, size_t key) {
    if (key == component.sort.size() || list.size() < 2) return;
    const auto& [name, descending] = component.sort[key];
    std::unordered_map<Held_t, std::vector<size_t>> places;
    for (size_t i = 0; i < list.size(); ++i) {
        Held_t value = Ask(nullptr, component, list[i], name);
        // 12.3000001 and 12.3000004 both become 12.3 and fall into one group, so that the next key
        // decides between them. Only this local value is rounded, not the kept answer.
        if (double* number = std::get_if<double>(&value)) *number = std::round(*number * 1e6) / 1e6;  // without the noise of geometry
        places[std::move(value)].push_back(i);
    }
    std::vector<const decltype(places)::value_type*> values;
    for (const auto& entry : places) values.push_back(&entry);
    const auto before = [descending](const auto* a, const auto* b) {
        return descending ? Less(b->first, a->first) : Less(a->first, b->first);
    };
    // The map yields its entries in no fixed order. Putting them by first appearance lets the
    // stable sort below leave values that Less does not tell apart in their earlier order.
    std::ranges::sort(values, {}, [](const auto* entry) { return entry->second.front(); });
    std::ranges::stable_sort(values, before);

    const std::vector<Row_s*> unsorted(list.begin(), list.end());
    size_t next = 0;
    for (const auto* value : values) {
        for (const size_t place : value->second) list[next++] = unsorted[place];
        // Values B, A, B give the groups B {0, 2} and A {1}. Ascending, the list becomes places 1,
        // 0, 2, and the next key sorts only the last two.
        Sort(list.subspan(next - value->second.size(), value->second.size()), component, key + 1);
    }
}

// The order of steps matters: rules drop rows first, then what is left is sorted, then children
// are arranged, and only then are neighbours merged. Hidden rows stay among the children, so sums
// still include them.
void Rows_c::Arrange(Row_s& parent) {
    std::erase_if(parent.children, [this](Row_s* row) {
        if (row->component->rule.IsEmpty()) return false;
        RowNames_c names(*this, *row->component, row, nullptr);
        return !IsTrue(row->component->rule.Evaluate(names));
    });
    // Components in the order of the file; within one as it asks for
    std::ranges::stable_sort(parent.children, {}, [](const Row_s* row) { return row->component->id; });
    for (auto begin = parent.children.begin(); begin != parent.children.end();) {
        Component_c* component = (*begin)->component;
        const auto end = std::find_if(begin, parent.children.end(), [component](const Row_s* row) { return row->component != component; });
        AskAhead({begin, end});
        Sort({begin, end}, *component);
        begin = end;
    }
    for (Row_s* row : parent.children) Arrange(*row);

    // Signature of the last combining row printed. It is compared only if that row has the same
    // component, so one left over from another component does no harm.
    std::string before;
    for (Row_s* row : parent.children) {
        Component_c* component = row->component;
        row->copies = {row};
        if (component->hidden) continue;
        // Only neighbours merge: A, A, B, A prints as A with two copies, B, and A again. Sort keys
        // have to bring equal rows together.
        Row_s* last = parent.printed.empty() || parent.printed.back()->component != component ? nullptr : parent.printed.back();
        if (component->summary) {
            if (last) {
                last->copies.push_back(row);
                continue;
            }
            row->parent = row->parent ? row->parent : &top;
            row->sumsUp = true;
        } else if (component->combine) {
            if (last && AnswersLike(*last, *row)) {
                last->copies.push_back(row);
                continue;
            }
            const std::string now = Signature(*row);
            if (last && now == before) {
                last->copies.push_back(row);
                continue;
            }
            before = now;
        }
        parent.printed.push_back(row);
    }
}

// Object by object, which is much faster in a large model than question by question: what rows are sorted by, and where equal ones are
// combined, all that the first one is asked to tell what it looks like.
void Rows_c::AskAhead(std::span<Row_s* const> alike) {
    // The span must not be empty; Arrange passes runs of at least one row.
    Row_s& first = *alike.front();
    Component_c& component = *first.component;
    const bool areCompared = component.combine && !component.hidden && !component.summary && alike.size() > 1 && first.children.empty();
    for (const SortKey_s& key : component.sort) Ask(nullptr, component, &first, key.name);
    counts = false;
    if (areCompared) Signature(first);
    // While comparing, Ask answers NUMBER with 1 and the handler is not asked, so the question
    // would be missing from those put to the other rows.
    if (counts) OwnNumber(first);  // it will be summed up
    std::vector<int> questions;
    for (const auto& [question, value] : first.values) questions.push_back(question);
    for (Row_s* const row : alike.subspan(1))
        if (areCompared && row->children.empty())
            for (const int question : questions) AskHandler(question, asked[size_t(question)].second, component, row);
        else
            for (const SortKey_s& key : component.sort) Ask(nullptr, component, row, key.name);
}

// Two rows with the same signature print alike apart from quantities. The separators keep the
// fields "AB", "C" apart from "A", "BC", and each printed child brings its number of copies.
std::string Rows_c::Signature(Row_s& row) {
    comparing = true;
    std::string text = std::to_string(row.component->id);
    for (const auto& element : row.component->elements)
        if (element->kind == DT_VALUE) text += '\x1f' + Print(*element, &row);
    comparing = false;
    for (Row_s* child : row.printed) text += '\x1e' + std::to_string(child->copies.size()) + Signature(*child);
    return text;
}

// Formulas given the same answers print the same, so equal answers suffice. A false result does
// not mean that the rows differ: a value that is only sorted by, or rounded in print, may be the
// cause, and Arrange then compares signatures.
bool Rows_c::AnswersLike(const Row_s& other, Row_s& row) {  // much faster than to write both out
    if (!other.children.empty() || !row.children.empty()) return false;
    for (size_t i = 0; i < other.values.size(); ++i) {
        const auto& [question, value] = other.values[i];
        if (asked[question].first == "NUMBER"sv) continue;  // that of both will stand there
        // Rows asked in the same order hold a question at the same index, which saves a search.
        // Equal answers share one address in the answers, so comparing pointers is enough.
        const bool isKnown = i < row.values.size() && row.values[i].first == question;
        if ((isKnown ? row.values[i].second : &AskHandler(question, asked[question].second, *row.component, &row)) != value) return false;
    }
    return true;
}

// Names that depend on the tree or the pages are answered here, the rest by the handler. ROW_COUNT
// counts children, including hidden and merged ones, not printed rows.
Held_t Rows_c::Ask(Element_c* field, Component_c& component, Row_s* row, const std::string& name) {
    const bool counts = name == "NUMBER"sv || name == "COPIES"sv || name == "ROW_IN_PAGE"sv || name == "PAGE"sv || name == "PAGE_COUNT"sv;
    this->counts |= name == "NUMBER"sv;
    if (comparing && counts) return 1;  // "WEIGHT * NUMBER" is that of one piece
    if (name == "COPIES"sv) return row ? static_cast<int>(row->copies.size()) : 0;
    if (name == "ROW_COUNT"sv) return static_cast<int>(row && row->parent ? row->parent->children.size() : top.children.size());
    if (name == "PAGE_COUNT"sv) return pageCount;
    if (name == "MAX_FIELD_WIDTH"sv) return field ? Held_t(field->width) : Held_t();
    // Two merged rows with the numbers 2 and 3 print 5.
    if (name == "NUMBER"sv && row && row->copies.size() > 1 && !row->sumsUp) {
        int sum = 0;
        for (Row_s* copy : row->copies) sum += OwnNumber(*copy);
        return sum;
    }
    return AskHandler(field, component, row, name);
}

// A row for which the handler gives no number counts as one piece, so three such copies add up to
// 3.
int Rows_c::OwnNumber(Row_s& row) {
    if (ofNumber < 0) ofNumber = QuestionOf(nullptr, "NUMBER");
    const Held_t& number = AskHandler(ofNumber, nullptr, *row.component, &row);
    return number.index() ? static_cast<int>(NumberOf(number)) : 1;
}

// Gives each different question an index, which is also its place in asked. Fields share the
// answer to a name, except for dates and custom names, where the data type of the field is part of
// the question.
int Rows_c::QuestionOf(const Element_c* field, const std::string& name) {
    const bool comesAsAsked = name.ends_with("DATE") || name.starts_with("CUSTOM.");  // as a number or a text, by the field
    const int type = field && comesAsAsked ? field->DataType() : 0;
    const auto [entry, isNew] = questions.try_emplace({name, type}, static_cast<int>(questions.size()));
    if (isNew) asked.emplace_back(name, const_cast<Element_c*>(field));
    return entry->second;
}

const Held_t& Rows_c::AskHandler(Element_c* field, Component_c& component, Row_s* row, const std::string& name) {
    return AskHandler(QuestionOf(field, name), field, component, row);
}

const Held_t& Rows_c::AskHandler(int question, Element_c* field, Component_c& component, Row_s* row) {
    const std::string& name = asked[size_t(question)].first;
    // These depend on the page being printed, so they are asked anew each time and not kept with
    // the row.
    const bool changes = name == "ROW_IN_PAGE"sv || name == "PAGE"sv;
    if (row && !changes)
        for (const auto& [known, value] : row->values)
            if (known == question) return *value;
    Value_c value;
    if (t.handler)
        t.handler->GetFieldValue(&t, component.id, field ? field->id : 0, row ? row->key : 0, row ? row->parentKey : -1, name.c_str(),
                                 &value);
    if (row && row->values.empty()) {
        tools::PrepareHeap();
        row->values.reserve(component.elements.size());
    }
    // Rows keep pointers to these entries, so an entry must neither move nor be removed while rows
    // refer to it.
    const Held_t& answer = *answers.insert(std::move(value.value)).first;
    if (row && !changes) row->values.emplace_back(question, &answer);
    return answer;
}

// When a limit cuts printing short, isNumber is left untouched, so the caller has to set it
// beforehand.
std::string Rows_c::Print(Element_c& element, Row_s* row, bool* isNumber) {
    constexpr int deepest = 20, mostCopies = 1000;
    if (depth == 0) copies = 0;
    // Depth alone would not bound the work: fields that each copy the next one three times reach
    // 3^7 = 2187 calls seven levels down. The count covers one outermost call.
    if (depth > deepest || ++copies > mostCopies) return {};  // fields that copy each other, perhaps several times in each
    ++depth;
    RowNames_c names(*this, *element.component, row, &element);
    const Held_t value = element.formula.Evaluate(names);
    --depth;
    const Format_s& f = element.format;
    // Alternative 0 is no answer, and 2 is the double.
    const bool number = value.index() == 1 || value.index() == 2;
    if (isNumber) *isNumber = number;
    if (value.index() == 0) return {};
    if (number || f.quantity == "DistanceList") {
        Value_c in(value), out;
        const int decimals = std::max(f.decimals, 0);
        // The handler's text is used only if it returns 0. Otherwise a double is written with its
        // decimals, 12.346 with two as "12.35", and other values go through TextOf.
        if (t.handler && t.handler->FormatValue(&t, element.component->id, element.id, row ? row->key : 0, &in, &out, f.quantity.c_str(),
                                                f.unit.c_str(), f.accuracy.c_str(), decimals) == 0)
            return TextOf(out.value);
        if (value.index() == 2) return tools::FormatText("%.*f", std::min(decimals, 15), std::get<double>(value));
    }
    return TextOf(value);
}

}  // namespace Wenta
