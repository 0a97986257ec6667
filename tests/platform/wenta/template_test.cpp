/*
 * Runs small templates against a model of two assemblies with parts and compares the text, drawing
 * or HTML that comes out. The model hands over its rows in GetRows, then answers questions about
 * single fields, formats weights and counts pages from the events it is told. `run` takes a
 * template from source to finished file, or returns the log if it cannot be loaded. Most tests use
 * this path; drawing sets up its own output with a recording drawer.
 */
#include <gtest/gtest.h>

#include <cstdarg>
#include <filesystem>
#include <map>

#include "support/folders.h"
#include "wenta/factory.h"

using namespace Wenta;

namespace {

std::string logged;
int keepLog(const char* text) {
    logged += std::string(text) + '\n';
    return 0;
}

// Two assemblies: A/1 with parts P/1 (twice) and P/2, A/2 with P/1.
class Model_c : public DtHandlerInterface {
public:
    struct Object_s {
        std::map<std::string, std::string> texts;
        std::map<std::string, double> numbers;
    };
    // Objects 11 and 12 are alike, so they can be combined into one row. Part 11 also serves as
    // the part of the second assembly.
    std::map<int, Object_s> objects{{1, {{{"POS", "A/1"}}, {{"WEIGHT", 30}}}},
                                    {2, {{{"POS", "A/2"}}, {{"WEIGHT", 10.27}}}},
                                    {11, {{{"POS", "P/1"}, {"PROFILE", "IPE300"}}, {{"LENGTH", 1000}, {"WEIGHT", 10.25}}}},
                                    {12, {{{"POS", "P/1"}, {"PROFILE", "IPE300"}}, {{"LENGTH", 1000}, {"WEIGHT", 10.25}}}},
                                    {13, {{{"POS", "P/2"}, {"PROFILE", "PL10"}}, {{"LENGTH", 200}, {"WEIGHT", 9.5}}}}};
    // The numbers of the events in the order they came, one after the other without separators.
    std::string told;
    // Counts the calls of GetFieldValue, answered or not.
    int questions = 0;

    // Gives three parallel lists: the object of a row, the component it belongs to and the key of
    // its parent object, or -1 at the top. The pointers lead into members, so they hold until the
    // next call refills the lists. With no rows they are left untouched.
    int GetRows(DtTemplate* t, int** objectKeys, int** componentIds, int** parentKeys, int* count) override {
        keys.clear();
        components.clear();
        parents.clear();
        for (DtComponent* c = t->GetFirstComponent(); c; c = t->GetNextComponent()) List(c, -1);
        *count = static_cast<int>(keys.size());
        if (*count) {
            *objectKeys = keys.data();
            *componentIds = components.data();
            *parentKeys = parents.data();
        }
        return 0;
    }
    // Returns 2 for an answered field and 1 for an unknown one. The order matters: page number and
    // row in page are answered for any component, and only then do components other than rows get
    // "Project" for whatever they ask.
    int GetFieldValue(DtTemplate* t, int component, int, int key, int, const char* name, DtValue* out) override {
        ++questions;
        if (std::string(name) == "PAGE") {
            out->SetInt(page);
            return 2;
        }
        if (std::string(name) == "ROW_IN_PAGE") {
            out->SetInt(t->GetRowInPage());
            return 2;
        }
        if (t->GetComponent(component)->GetKind() != DT_ROW) {
            out->SetText("Project");
            return 2;
        }
        // The operator adds an empty object for a key that is not there, and its fields then count
        // as unknown.
        const Object_s& object = objects[key];
        if (const auto text = object.texts.find(name); text != object.texts.end()) {
            out->SetText(text->second.c_str());
            return 2;
        }
        if (const auto number = object.numbers.find(name); number != object.numbers.end()) {
            out->SetDouble(number->second);
            return 2;
        }
        return 1;
    }
    // Takes over only weights in t and turns kg into t: 40.27 with 3 decimals becomes "0.040 t".
    // For anything else it returns 2 and leaves `out` alone.
    int FormatValue(DtTemplate*, int, int, int, DtValue* in, DtValue* out, const char* quantity, const char* unit, const char*,
                    int decimals) override {
        if (std::string(quantity) != "Weight" || std::string(unit) != "t") return 2;
        double number = 0;
        in->GetDouble(&number);
        char text[32];
        std::snprintf(text, sizeof text, "%.*f t", decimals, number / 1000);
        out->SetText(text);
        return 0;
    }
    // Event 1 starts the count of pages anew, so one model can serve several runs. Event 2 comes
    // before the header of a page asks for PAGE, so the first page is 1.
    int HandleEvent(int event, DtTemplate*, int, int, int, double, const DtOrigin_s*) override {
        if (event == 1) page = 0;
        if (event == 2) ++page;
        told += std::to_string(event);
        return 2;
    }
    int UnansweredQuery(DtTemplate*, int, int, int, int, const char*, DtValue*, int) override { return 2; }
    int IgnoredNotice(DtTemplate*, int, int) override { return 0; }
    int EmptyTextQuery(DtTemplate*, int, int, int, const char*, const char**) override { return 2; }
    int UnansweredRequest(DtTemplate*, int, int, int, const char*, const char*, int) override { return 2; }

private:
    void Add(DtComponent* c, int key, int parent) {
        keys.push_back(key);
        components.push_back(c->GetId());
        parents.push_back(parent);
    }
    // Adds a row for each object and, right after it, the rows of the child components with that
    // object as parent. Components that are not rows or have no content are left out with all
    // below them.
    void List(DtComponent* c, int parent) {
        const auto value = TplMake<DtValue>();
        const char* content = nullptr;
        if (c->GetKind() != DT_ROW || c->GetValue(DT_CONTENT, value.get()) != 0) return;
        value->GetText(&content);
        const bool assemblies = std::string(content) == "ASSEMBLY";
        // The orders are mixed on purpose of the tests: assembly 2 comes before 1, and part 13
        // stands between or before its equals. Sorted output therefore shows that the template has
        // sorted. Part rows without an assembly above them list all three parts.
        for (const int key : assemblies    ? std::vector{2, 1}
                             : parent == 1 ? std::vector{11, 13, 12}
                             : parent == 2 ? std::vector{11}
                                           : std::vector{13, 11, 12}) {
            Add(c, key, parent);
            for (DtComponent* child = c->GetFirstChild(); child; child = c->GetNextChild()) List(child, key);
        }
    }
    std::vector<int> keys, components, parents;
    int page = 0;
};

struct Run_s {
    // Failure until a run says otherwise.
    int result = 1;
    std::string text;
};

// Writes the source to a file, loads it and runs it to the end. If loading fails, the result is 1
// and the text is the log, so a test can look for the reason there.
Run_s run(const std::string& source, Model_c& model, int format = 2) {
    const TemporaryFolder folder;
    writeFile(folder / "test.rpt", source);
    const auto manager = TplMake<DtManager>("fullbitmapcontrol");
    manager->SetLogCallback(keepLog);
    // The log is shared by all runs, so it is emptied before loading; otherwise reasons from an
    // earlier run would be found again.
    logged.clear();
    DtTemplate* t = manager->Load((folder / "test.rpt").c_str());
    if (!t) return {1, logged};
    t->SetHandler(&model);
    const auto output = TplMake<DtOutput>();
    // The settings hold only a pointer into this string, so it must live until Finish is done.
    const std::string target = folder / "out.txt";
    DtOutputSettings_s settings;
    settings.format = format;
    settings.target = target.c_str();
    output->SetSettings(settings);
    output->Begin();
    Run_s result{output->Run(t, 0, 1), {}};
    EXPECT_FALSE(std::filesystem::exists(target)) << "nothing appears before the end";
    EXPECT_EQ(output->Finish(1), 0);
    // Read only after Finish, as the file does not exist before.
    result.text = readFile(target);
    return result;
}

// Puts the formula into a field of a template and returns the line it prints. The rule lets parts
// 11 and 12 through, which give equal lines, so the first one is enough. An empty value gives an
// empty string.
std::string formula(const std::string& text) {  // in a row of part 11
    Model_c model;
    std::string quoted;
    // The formula stands inside a JSON string, so its quotes and backslashes need a backslash in
    // front.
    for (const char c : text) quoted += c == '"' || c == '\\' ? std::string("\\") + c : std::string(1, c);
    std::string result =
        run(R"({"template": 3.0, "rows": [{"content": "PART", "rule": "POS == \"P/1\"", "lines": ["{)" + quoted + "}\"]}]}", model).text;
    return result.substr(0, result.find('\n'));
}

}  // namespace

TEST(Templates, ListObjectsWithTheirParts) {
    Model_c model;
    const Run_s result = run(R"({ "template": 3.0,   // lines as they shall appear
        "pageHeader": { "lines": ["{PROJECT.NAME:10} page {PAGE}", ""] },
        "rows": [ { "content": "ASSEMBLY", "sort": ["POS"], "lines": ["{POS:6}{WEIGHT:8>.1} {sum(PART.WEIGHT):8>.2} {count(PART):2}"],
                    "rows": [ { "content": "PART", "sort": ["-LENGTH"], "combine": true, "lines": ["  {NUMBER:2} {POS:5}{LENGTH:4>.0}{PROFILE:4}|{{x}}"] } ] } ],
        "reportFooter": { "lines": ["{sum(ASSEMBLY.WEIGHT):14>.3 Weight t}"] } })",
                             model);
    // In the text below, PROFILE is cut to its 4 places, "IPE3", and doubled braces print as
    // single ones. NUMBER is 2 for the two combined parts but blank for a single one, since the
    // model knows no such field. The sum for A/1 is 10.25 + 9.5 + 10.25 = 30.00.
    EXPECT_EQ(result.result, 0);
    EXPECT_EQ(result.text,
              "Project    page 1\n"
              "\n"
              "A/1       30.0    30.00  3\n"
              "   2 P/1  1000IPE3|{x}\n"
              "     P/2   200PL10|{x}\n"
              "A/2       10.3    10.25  1\n"
              "     P/1  1000IPE3|{x}\n"
              "       0.040 t\n");
    EXPECT_EQ(model.told, "1234");
}

TEST(Templates, AreReadInTheLettersThatAnEditorWrites) {
    Model_c model;
    // The same letter once in UTF-8 and once as the single byte of Latin-1. Both must come out as
    // UTF-8.
    for (const std::string letter : {"\u00c4", "\xC4"}) {
        const Run_s result = run("{\"template\": 3.0, \"reportHeader\": {\"lines\": [\"TR" + letter + "GER\"]}, \"rows\": []}", model);
        EXPECT_EQ(result.text, "TR\u00c4GER\n");
    }
}

TEST(Templates, CountWhatIsThere) {
    Model_c model;
    // The rows print no lines but still count. Counting a field gives the rows that have it, not
    // its different values: three parts have a profile, though there are only two profiles.
    const char* const text = R"({"template": 3.0, "rows": [{"content": "PART", "lines": []}],
        "reportFooter": {"lines": ["{count(PART)} parts, {count(BOLT)} bolts, {count(PROFILE)} profiles"]}})";
    EXPECT_EQ(run(text, model).text, "3 parts, 0 bolts, 3 profiles\n") << "bolts are not listed";
}

TEST(Templates, AddUpWhatBecomesOneRow) {
    Model_c model;
    const Run_s result = run(
        R"({"template": 3.0, "rows": [{"content": "PART", "sort": ["PROFILE"], "combine": true, "lines": ["{PROFILE} {COPIES} {sum(LENGTH):.0}"]}]})",
        model);
    // Parts 11 and 12 become one row: COPIES tells how many went into it, and the sum runs over
    // both, 1000 + 1000.
    EXPECT_EQ(result.text, "IPE300 2 2000\nPL10 1 200\n");
    for (const int part : {11, 12, 13}) model.objects[part].numbers["NUMBER"] = 1;
    // The weights 10.25 and 8 now differ inside the product, so parts 11 and 12 must stay separate
    // rows even though their profile is the same.
    model.objects[12].numbers["WEIGHT"] = 8;  // looks the same but for its share in the product
    const std::string rows = R"({"content": "PART", "sort": ["PROFILE"], "combine": true, "lines": ["{PROFILE} {WEIGHT * NUMBER:.2}"]})";
    EXPECT_EQ(run(R"({"template": 3.0, "rows": [)" + rows + "]}", model).text, "IPE300 10.25\nIPE300 8.00\nPL10 9.50\n");
}

TEST(Templates, TurnPages) {
    Model_c model;
    const Run_s result = run(
        R"({ "template": 3.0, "pageHeight": 5, "pageHeader": { "lines": ["top {PAGE}/{PAGE_COUNT}"] }, "pageFooter": { "lines": ["end"] },
        "rows": [ { "content": "ASSEMBLY", "sort": ["POS"], "keepTogether": true, "lines": ["{ROW_IN_PAGE} {POS}"],
                    "rows": [ { "content": "PART", "rule": "LENGTH > 500", "lines": [" {POS}"] } ] } ] })",
        model);
    // Of 5 lines, header and footer take 2. A/1 with its two long parts fills the other 3, so A/2
    // moves to the next page, where a blank line keeps the footer at the bottom. The model would
    // answer PAGE_COUNT in a header with "Project", so the 2 comes from the output itself.
    EXPECT_EQ(result.text, "top 1/2\n1 A/1\n P/1\n P/1\nend\ntop 2/2\n1 A/2\n P/1\n\nend\n");
    const Run_s each = run(R"({ "template": 3.0, "pageHeight": 2, "rows": [ { "content": "ASSEMBLY", "sort": ["POS"], "newPage": true,
                                "lines": ["{ROW_IN_PAGE} {POS}"] } ] })",
                           model);
    // The first assembly stands at the very start: asking for a new page before each row must not
    // leave an empty page in front.
    EXPECT_EQ(each.text.find("1 A/1"), 0u) << each.text;
    EXPECT_NE(each.text.find("1 A/2"), std::string::npos) << each.text;
}

TEST(Templates, MayNeedRows) {
    const auto printed = [](const std::string& content) {
        Model_c model;
        return run(R"({"template": 3.0, "needsRows": true, "reportHeader": {"lines": ["BARS"]}, "rows": [{"rule": "POS == \"P/2\"", "lines":
                   ["{POS}"], "content": ")" +
                       content + "\"}]}",
                   model)
            .text;
    };
    EXPECT_EQ(printed("PART"), "BARS\nP/2\n");
    // The rule removes both assemblies, so not even the report header is printed. What counts is
    // the rows left after the rule, not those the model lists.
    EXPECT_EQ(printed("ASSEMBLY"), "");
}

TEST(Templates, CalculateWithValues) {
    // Division by zero and unknown names give an empty value instead of an error. Positions count
    // from 0: `mid` from 3 of "IPE300" is "300", and "E" is found at 2. Lengths count letters, not
    // bytes, so "äö" has 2. Text is compared without regard to case, so "a" comes before "B".
    const std::pair<const char*, const char*> cases[] = {
        {"1 + 2 * 3", "7"},
        {"(1 + 2) * 3 - -1", "10"},
        {"LENGTH / 0", ""},
        {"LENGTH * UNKNOWN", ""},
        {"LENGTH / 4 & \" mm\"", "250 mm"},
        {"if LENGTH > 500 and not POS == \"x\" then \"long\" else \"short\"", "long"},
        {"[PROFILE] & upper(\"ä\")", "IPE300Ä"},
        {"mid(PROFILE, 3) & left(POS, 1) & right(POS, 1) & len(\"äö\")", "300P12"},
        {"find(PROFILE, \"E\") & replace(PROFILE, \"E\", \"ee\")", "2IPee300"},
        {"quote(quote(\"a;b\"))", "\"\"\"a;b\"\"\""},
        {"round(1234, 100) + int(2.9) + abs(-1) + sqrt(16)", "1207"},
        {"match(PROFILE, \"IPE*\")", "1"},
        {"format(2.345, 2)", "2.35"},
        {"max(1, 5, 3) - min(4, 2)", "3"},
        {"\"a\" < \"B\" or 0", "1"},
    };
    for (const auto& [text, result] : cases) EXPECT_EQ(formula(text), result) << text;
}

TEST(Templates, TellWhereTheyAreBroken) {
    // Builds a formula of 100,000 repeated pieces. Each "not " opens another level, while "1 + "
    // only makes the formula longer, so the two meet different limits. Both must end in a message
    // and not exhaust the stack.
    const auto repeated = [](const char* piece) {
        std::string formula;
        for (int i = 0; i < 100'000; ++i) formula += piece;
        return "{\"template\": 3, \"rows\": [{\"content\": \"PART\", \"lines\": [\"{" + formula + "1}\"]}]}";
    };
    // The numbers between colons are lines of the template file. An error inside a formula is
    // reported at the line on which its text stands.
    const std::pair<std::string, const char*> cases[] = {
        {repeated("not "), "too deep"},
        {repeated("1 + "), "too long"},
        {"{\n\"template\": 3,\n\"rows\": [ }", ":3:"},
        {"{\"template\": 3,\n\"rows\": [{\"content\": \"PART\",\n\"lines\": [\"{LENGTH +}\"]}]}", ":3: something is missing at the end"},
        {"{\"template\": 3,\n\"rows\": [{\"content\": \"PART\", \"lines\": [\"{LENGTH\"]}]}", ":2: a field has no end"},
        {"{\"template\": 3, \"rows\": [{}]}", "content"},
        {"{\"template\": 3, \"kind\": \"graphic\", \"width\": 1e9}", "width is out of range"},
        {"[]", "no template"},
    };
    Model_c model;
    for (const auto& [source, reason] : cases) {
        const Run_s result = run(source, model);
        EXPECT_EQ(result.result, 1);
        EXPECT_NE(result.text.find(reason), std::string::npos) << result.text;
    }
}

TEST(Templates, AskForEachValueOnce) {
    Model_c model;
    run(R"({"template": 3.0, "rows": [{"content": "PART", "sort": ["LENGTH", "POS"], "combine": true, "lines": ["{LENGTH:6>.0}{LENGTH:6>.1}"]}]})",
        model);
    // LENGTH is used once for sorting and twice for printing, yet may be asked only once for each
    // part. Asking anew at each use would exceed these 12.
    EXPECT_LE(model.questions, 3 * 3 + 3) << "sorted by two values, printed from one, with the numbers of combined rows";
}

TEST(Templates, DrawTheirRowsAndWriteHtml) {
    // Writes down moves, lines and texts as one line each and ignores the other calls, so the
    // drawing can be compared as text.
    struct Drawer_c : DtDrawerInterface {
        std::string drawn;
        double letter = 1;  // its width
        // The object itself counts as the first argument, so the format is the second.
        int Note(const char* format, ...) __attribute__((format(printf, 2, 3))) {
            char text[200];
            va_list arguments;
            va_start(arguments, format);
            std::vsnprintf(text, sizeof text, format, arguments);
            va_end(arguments);
            drawn += std::string(text) + '\n';
            return 0;
        }
        int MoveTo(double x, double y) override { return Note("move %g %g", x, y); }
        int LineTo(double x, double y) override { return Note("line %g %g", x, y); }
        int Circle(double) override { return 0; }
        int FillPolygon(int, const double*, const double*, const double*) override { return 0; }
        int SetFill(int, int) override { return 0; }
        // Keeps the ratio of width to height, which TextLength uses. Narrower letters therefore
        // make the measured text shorter, as in a real drawing.
        int SetGraphicText(const char*, int, int, int, double width, double height, double) override {
            letter = width > 0 ? width / height : 1;
            return 0;
        }
        int SetText(const char*, double, double, int, int) override { return 0; }
        // Each letter is 2 wide at the normal ratio, so "P/1" measures 6.
        double TextLength(const char* text) override { return 2 * letter * static_cast<double>(std::string(text).size()); }
        double TextLength2(const char* text) override { return TextLength(text); }
        int ArcTo(double, double, double) override { return 0; }
        int SetColour(int) override { return 0; }
        int SetLineWidth(int) override { return 0; }
        int SetLineType(int) override { return 0; }
        int Text(double x, double y, double, const char* text) override { return Note("text %g %g %s", x, y, text); }
        int Text2(double, double, double, const char*) override { return 0; }
        int Bitmap(double, double, int, double, double, const char*) override { return 0; }
        int Symbol(int, double, double, int, double, double, double, double) override { return 0; }
        int IsReady() override { return 1; }
        int HasOwnFonts() override { return 0; }
        int Reserved(int) override { return 0; }
    } drawer;
    const std::string source =
        R"({"template": 3.0, "kind": "graphic", "width": 100, "rows": [{"content": "PART", "sort": ["POS"], "height": 5, "minRows": 4,
        "elements": [{"type": "line", "x": 0, "y": 0, "x2": 100, "y2": 0}, {"type": "value", "value": "POS", "x": 2, "y": 1, "width": 10, "align": "right"}]}]})";
    const TemporaryFolder folder;
    const auto manager = TplMake<DtManager>();
    Model_c model;
    // Loads, measures and runs a template with the shared drawer. It returns nothing because
    // ASSERT_TRUE leaves the lambda with a bare return.
    const auto draw = [&](const std::string& text) {
        writeFile(folder / "table.tpl", text);
        DtTemplate* t = manager->Load((folder / "table.tpl").c_str());
        ASSERT_TRUE(t && t->IsGraphical());
        t->SetHandler(&model);
        const auto output = TplMake<DtOutput>();
        DtOutputSettings_s settings{2, 1, 1, 50, 10, nullptr};
        output->SetSettings(settings);
        output->SetDrawer(&drawer);
        double width = 0, height = 0;
        EXPECT_EQ(output->Layout(t, 0, 1, false, &width, &height), 0);
        EXPECT_EQ(width, 100);
        // Three parts, but at least 4 rows of height 5.
        EXPECT_EQ(height, 20);
        EXPECT_EQ(output->Run(t, 0, 1), 0);
        EXPECT_EQ(output->Finish(1), 0);
    };
    draw(source);
    // The table starts at x = 50 and reaches from y = 10 up to 30, so the first row has its base
    // at 25. Text aligned to the right in a column from 52 to 62 starts at 62 - 6 = 56. The fourth
    // row only fills up the table: it has its line but no text.
    EXPECT_EQ(drawer.drawn,
              "move 50 25\nline 150 25\ntext 56 26 P/1\nmove 50 20\nline 150 20\ntext 56 21 P/1\n"
              "move 50 15\nline 150 15\ntext 56 16 P/2\nmove 50 10\nline 150 10\n");
    std::string narrow = source;
    // The comma in the searched text matters: it passes over the width of 100 of the whole
    // template and finds that of the column.
    draw(narrow.replace(narrow.find("\"width\": 10,"), 12, "\"width\": 3,"));
    // The text of 6 must fit into 3, so the letters are made half as wide and it starts at the
    // left edge of the column, 52. Earlier notes are not cleared, but none of them has a text at
    // 52.
    EXPECT_EQ(drawer.letter, 0.5) << "the text stays in its column";
    EXPECT_NE(drawer.drawn.find("text 52 26 P/1"), std::string::npos) << drawer.drawn;

    // The same graphic template, written as HTML without a drawer. The content of the row becomes
    // the class of its table row.
    const std::string page = run(source, model, 4).text;
    EXPECT_NE(page.find(R"(<tr class="PART"><td class="n">P/2</td></tr>)"), std::string::npos) << page;
}
