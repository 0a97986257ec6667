/*
 * Reads the rule trees from text and writes them back. Next splits a line into key and value, and
 * the block readers call each other as the blocks are nested, each until its own end keyword. They
 * share the current line and the flag isStopped, which makes every further Next fail and so
 * unwinds them all. A new node or component starts with a standard file, which the first P line
 * replaces. Writing builds the whole text in memory before it opens the file.
 */
#include "components/autoconnection/rule_files.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <optional>

#include "base/kit/dialog_kit_helpers.h"
#include "base/options/opt_options.h"
#include "components/autoconnection/component_catalog.h"
#include "components/autoconnection/rule_lists.h"
#include "fundora/conversion.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/misc.h"
#include "fundora/text.h"

namespace {

using Fields_t = std::vector<std::string>;
constexpr int deepestNode = 100;
constexpr int force = 5, moment = 7;  // value types
// Compared as a plain decimal: 6.2 counts as later, 6.1 as earlier. Rules with no VERSION line
// ahead of them are converted too.
constexpr double firstVersionInSi = 6.17;

// --- Reading

Fields_t split(std::string_view line) {
    Fields_t fields;
    for (size_t at = 0; (at = line.find_first_not_of(" \t", at)) != line.npos;) {
        std::string field;
        // A doubled quote inside quotes yields one: "a""b" becomes a"b. An empty pair of quotes
        // gives no field, so the fields behind it move up. An unclosed quote runs to the end of
        // the line.
        if (line[at] == '"') {
            while (++at < line.size() && (line[at] != '"' || (++at < line.size() && line[at] == '"'))) field += line[at];
        } else {
            field = line.substr(at, line.find_first_of(" \t\"", at) - at);
            at += field.size();
        }
        if (!field.empty()) fields.push_back(std::move(field));
    }
    return fields;
}

// Takes the text of a rule, the fourth of six fields, just as it stands between the third and the
// fourth tab. A text of A 36 stays whole, where split alone would make two fields of it and seven
// of the line. Quoted text, or a line with other than five tabs, goes to split.
Fields_t splitRule(std::string_view line) {
    std::vector<size_t> tabs;
    for (size_t at = 0; at < line.size(); ++at)
        if (line[at] == '\t') tabs.push_back(at);
    if (tabs.size() != 5 || line[tabs[2] + 1] == '"') return split(line);
    Fields_t fields = split(line.substr(0, tabs[2]));
    const Fields_t rest = split(line.substr(tabs[3]));
    if (fields.size() != 3 || rest.size() != 2) return split(line);
    fields.emplace_back(line.substr(tabs[2] + 1, tabs[3] - tabs[2] - 1));
    fields.insert(fields.end(), rest.begin(), rest.end());
    return fields;
}

template <class Number>
Number numberOf(std::string_view text) {
    // from_chars takes no plus sign and leaves the number at 0 when it fails or overflows. It
    // stops at the first foreign character, so 12x gives 12. It does accept inf and nan, which the
    // last line turns into 0.
    if (text.starts_with('+')) text.remove_prefix(1);
    Number number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return std::isfinite(number) ? number : 0;
}

double boundOf(const std::string& text) { return text == "D" ? autoJointUndefined : numberOf<double>(text); }

void convertOldUnits(autoJointRule_t& rule, int kind) {
    // The type comes from the vocabulary, not from the line in the file, and replaces the rule's
    // own only when a conversion took place.
    const int type = autoJointRuleTemplate(kind, rule.property).valueType;
    if (type != force && type != moment) return;
    const std::string unit = optOptions_c::Get().GetString("QZ_CONVERT_OLD_FORCE_UNITS_TO_SI_FROM");
    // A moment bound of 10 under kip becomes 10 * 0.3048 = 3.048, times the force factor.
    const double arm = type == moment && (unit == "lbf" || unit == "kip") ? 0.3048 : 1;  // old moments: that force at a foot or a metre
    const double factor = conversion::GetOldForceUnitConversionFactor(unit) * arm;
    if (std::abs(factor) <= 1e-9) return;
    for (double* bound : {&rule.lower, &rule.upper})
        if (*bound != autoJointUndefined) *bound *= factor;
    rule.valueType = type;
}

void setComponent(auto& record, const std::string& text) {
    record.component = autoJointComponentOfText(text);
    // An unknown name is kept so that jointLine can write it back; 0 means no component and leaves
    // no name.
    record.missing = record.component || text == "0" ? std::string() : text;
}

autoJointJoint_t& jointOf(autoJointRoot_t& root, const autoJointJoint_t& wanted) {
    for (autoJointGroup_t& group : root.groups)
        for (autoJointJoint_t& joint : group.joints)
            if (joint.component == wanted.component && joint.missing == wanted.missing) return joint;
    // Only the last group is looked at: once a hidden group stands there, it takes all further
    // components that the catalog does not list.
    if (root.groups.empty() || root.groups.back().number != autoJointHiddenGroup) root.groups.push_back({autoJointHiddenGroup, 0, {}, {}});
    autoJointJoint_t& joint = root.groups.back().joints.emplace_back(wanted);
    joint.parameters = autoJointNewFile(autoJointStandardFile(joint.component));
    return joint;
}

class Reader_c {
public:
    Reader_c(ToolFile_c* file, int kind) : file(file), kind(kind) {}
    ~Reader_c() { autoJointFree(catalog); }

    bool Read(autoJointRoot_t*& list) {
        autoJointRoot_t* last = nullptr;
        while (Next(7)) {
            if (key == "VERSION" && numberOf<double>(value) >= firstVersionInSi) isCurrent = true;
            if (!Is("RO") || value.empty()) continue;
            autoJointRoot_t* root = NewRoot();
            autoJointInsert(list, last, root, autoJointAtEnd);
            last = root;
            kind == autoJointConnections ? ReadBranches(*root) : ReadComponents(*root);
        }
        return !isTooDeep;
    }

private:
    bool Next(int flags = 0) {  // an empty line inside a block ends all reading
        if (isStopped || !tool_read_line(file, line, flags)) return false;
        Fields_t fields = split(line);
        fields.resize(2);
        key = fields[0];
        value = fields[1];
        return !(isStopped = line.empty());
    }
    bool Is(const char* keyword) const { return key.starts_with(keyword); }

    autoJointRoot_t* NewRoot() {
        if (kind == autoJointConnections) return autoJointNewRoot(value, kind);
        // The catalog is built once for a reader, and each root of defaults is a copy of it under
        // its own name.
        if (!catalog) catalog = autoJointNewCatalog({});
        catalog->name = tools::CutUtf8(value, 79);
        return autoJointCopy(*catalog);
    }

    void ReadBranches(autoJointRoot_t& root) {
        while (Next() && !Is("END_RO"))
            if (const int framing = numberOf<int>(value); Is("B") && framing >= 1 && framing <= 6) ReadBranch(root.branches[framing - 1]);
    }

    void ReadBranch(autoJointBranch_t& branch) {
        autoJointNode_t* last = nullptr;
        while (Next()) {
            if (Is("END_B")) return AddDefault(last, 0, nullptr);
            if (Is("N"))
                ReadNode(branch.nodes, last, 0, 0, 1);
            else if (Is("J") && !value.empty())
                setComponent(branch, value);
        }
    }

    void ReadComponents(autoJointRoot_t& root) {
        // Lives across the loop: a J line without a value takes the component that a line at this
        // level named last.
        autoJointJoint_t current;
        while (Next() && !key.empty() && !Is("END_RO")) {
            if (!value.empty()) setComponent(current, value);
            if (Is("J") && (current.component || !current.missing.empty())) ReadComponent(jointOf(root, current));
        }
    }

    void ReadComponent(autoJointJoint_t& joint) {
        autoJointNode_t* last = nullptr;
        autoJointParameter_t* lastFile = nullptr;
        while (Next()) {
            if (Is("END_J")) return AddDefault(last, joint.component, nullptr);
            if (Is("N"))
                ReadNode(joint.nodes, last, joint.component, joint.component, 1);
            else if (Is("P"))
                AddFile(joint.parameters, lastFile);
        }
    }

    void ReadNode(autoJointNode_t*& list, autoJointNode_t*& previous, int component, int enclosing, int depth) {
        // Both flags are needed: isStopped ends the loops of the callers, isTooDeep makes Read
        // report failure.
        if (depth > deepestNode) return void(isTooDeep = isStopped = true);
        autoJointNode_t *node = autoJointNewNode(value, kind, component), *last = nullptr;
        autoJointInsert(list, previous, node, autoJointAtEnd);
        previous = node;
        autoJointParameter_t* lastFile = nullptr;
        while (Next() && !Is("END_N")) {
            if (Is("N")) {
                ReadNode(node->children, last, 0, enclosing, depth + 1);
                // A P line after a child starts the node's files anew.
                lastFile = nullptr;
            } else if (Is("RU")) {
                ReadRules(node->rules);
            } else if (Is("J") && !value.empty()) {
                setComponent(*node, value);
            } else if (Is("P")) {
                AddFile(node->parameters, lastFile);
            }
        }
        // The default gets a copy of the last child's files. After an empty line the tree is cut
        // short and gets none.
        if (last && !isStopped) AddDefault(last, enclosing, last->parameters);
    }

    void ReadRules(autoJointRule_t*& list) {
        // In a node's first RU block, end is the null link behind the last rule, so each append
        // finds its place at once.
        for (autoJointRule_t** end = &list; Next() && !Is("END_RU"); end = &(*end)->next) {
            Fields_t fields = splitRule(line);
            // Fields that are missing become empty and count as 0, even for bounds, since only D
            // means undefined.
            fields.resize(6);
            if (tools::Trimmed(fields[3]) == "DEF") fields[3] = "DEF";  // a range, whatever blanks somebody left around it
            autoJointRule_t rule{numberOf<int>(fields[5]),
                                 numberOf<int>(fields[0]),
                                 numberOf<int>(fields[1]),
                                 boundOf(fields[2]),
                                 boundOf(fields[4]),
                                 fields[3],
                                 nullptr};
            if (!isCurrent) convertOldUnits(rule, kind);
            autoJointAppendRule(*end, rule);
        }
    }

    void AddFile(autoJointParameter_t*& list, autoJointParameter_t*& last) {  // the first replaces what was there
        if (value.empty()) return;
        if (!last) autoJointFree(list);
        autoJointParameter_t*& end = last ? last->next : list;
        last = end = autoJointNewFile(value);
    }

    void AddDefault(autoJointNode_t* last, int component, const autoJointParameter_t* files) {  // for what no rule catches
        // Inserting behind last never touches the head, so this local pointer can serve as the
        // list. A last node without rules already is the default; that also keeps a tree that was
        // written and read again from getting a second one.
        if (last && last->rules)
            autoJointInsert(last, last, autoJointNewNode(diaGetLabelText("albl_Default"), kind, component, files), autoJointAtEnd);
    }

    ToolFile_c* file;
    int kind;
    autoJointRoot_t* catalog = nullptr;
    std::string line, key, value;
    bool isCurrent = false, isStopped = false, isTooDeep = false;
};

// --- Writing

std::string inQuotes(const std::string& text) {
    std::string field = "\"";
    // A line break would split the record, since the reader goes by lines.
    for (const char c : text) field.append(c == '"' ? 2 : 1, c == '\n' || c == '\r' ? ' ' : c);
    return field + '"';
}

std::string boundText(double value) {
    if (value == autoJointUndefined) return "D";
    std::string text = tools::FormatText("%.6f", value);
    // Zeros are trimmed back to the point at most: 2.500000 gives 2.5, while 100.000000 gives
    // "100." and then 100.
    text.erase(text.find_last_not_of('0') + 1);
    if (text.ends_with('.')) text.pop_back();
    return text;
}

std::string jointLine(const auto& record) {  // empty: it has no name
    if (!record.component && !record.missing.empty()) return "J " + inQuotes(record.missing) + '\n';
    if (record.component >= 0 && record.component <= autoJointCustom) return "J " + std::to_string(record.component) + '\n';
    const std::string name = autoJointComponentName(record.component);
    return name.empty() ? name : "J " + inQuotes(name) + '\n';
}

void writeFiles(std::string& out, const autoJointParameter_t* file) {
    for (; file; file = file->next) out += "P " + inQuotes(file->file) + " \n";
}

void writeRules(std::string& out, const autoJointRule_t* rule) {
    out += "RU\n";
    for (; rule; rule = rule->next) {
        // Bare text keeps its blanks and may be empty, as splitRule cuts it out at the tabs. A
        // leading quote or a tab of its own would be misread there, so such text goes in quotes.
        const bool isPlain = !rule->text.starts_with('"') && rule->text.find_first_of("\t\r\n") == std::string::npos;
        out +=
            tools::FormatText("%d\t%d\t%s\t%s\t%s\t%d \n", rule->property, rule->valueType, boundText(rule->lower).c_str(),
                              (isPlain ? rule->text : inQuotes(rule->text)).c_str(), boundText(rule->upper).c_str(), rule->fileSelection);
    }
    out += "END_RU\n";
}

void writeNodes(std::string& out, const autoJointNode_t* node) {
    for (; node; node = node->next) {
        out += "N " + inQuotes(node->name) + '\n';
        if (node->rules) writeRules(out, node->rules);
        // A node with children writes them alone; its own component or files are not stored.
        if (node->children)
            writeNodes(out, node->children);
        else if (node->kind == autoJointConnections)
            out += jointLine(*node);
        else
            writeFiles(out, node->parameters);
        out += "END_N\n";
    }
}

void writeComponent(std::string& out, const autoJointJoint_t& joint) {
    const autoJointParameter_t* files = joint.parameters;
    // A component with no nodes and nothing but a standard file leaves no block.
    if (!joint.nodes && (!files || (!files->next && files->file.starts_with("standard.")))) return;
    const std::string head = jointLine(joint);
    if (head.empty()) return;
    out += head;
    joint.nodes ? writeNodes(out, joint.nodes) : writeFiles(out, files);
    out += "END_J\n";
}

}  // namespace

bool autoJointReadFile(const std::string& path, int kind, autoJointRoot_t*& list) {
    autoJointFree(list);
    const ToolFilePtr file = tool_open(path, "rb");
    if (!file) return false;
    // On failure the roots read so far are still in the list and are freed below. A file that
    // merely ends early counts as read.
    if (Reader_c(file.get(), kind).Read(list)) return true;
    logPrintf(1, "The rules in %s are not used: they are nested more than %d deep.", path.c_str(), deepestNode);
    autoJointFree(list);
    return false;
}

bool autoJointWriteFile(const std::string& path, const autoJointRoot_t* root) {
    // Must not fall below firstVersionInSi, or the bounds would be converted on the next reading.
    std::string out = "VERSION \"7.98\"\n";
    for (; root; root = root->next) {
        out += "RO " + inQuotes(root->name) + '\n';
        for (const autoJointBranch_t& branch : root->branches) {
            out += "B " + std::to_string(branch.framing) + '\n';
            branch.nodes ? writeNodes(out, branch.nodes) : void(out += jointLine(branch));
            out += "END_B\n";
        }
        for (const autoJointGroup_t& group : root->groups)
            for (const autoJointJoint_t& joint : group.joints) writeComponent(out, joint);
        out += "END_RO\n";
    }
    ToolFile_c* file = path.empty() ? nullptr : gr_fopen(path, "wb", true);
    if (!file) return false;
    const bool isWritten = tool_fwrite(out, file);
    // The close comes first so that it happens after a failed write too; the move runs only when
    // both have succeeded.
    return gr_fclose(&file) && isWritten && gr_fmove(path);
}
