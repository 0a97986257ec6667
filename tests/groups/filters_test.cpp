/*
 * Tests filter rows below the dialog: which objects they pass, the expressions and texts they turn
 * into, and how files and older records become rows. Three beams stand in the model, and a result
 * is written as their letters, such as "ac". Most rows travel as text into a selFilter_c before it
 * is asked, so reading and writing rows is tried along with the filtering. Files go into the
 * model's attribute folder, whose cache must be cleared after each write.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "base/attributes/attribute_lists.h"
#include "base/model_library.h"
#include "corpa/model/callbacks.h"
#include "corpa/objects/co_object.h"
#include "corpa/records/part.h"
#include "groups/object_group_files.h"
#include "groups/rules/properties.h"
#include "groups/rules/rule_expression.h"
#include "support/system.h"
#include "view/selection/filters/compiled_filter.h"
#include "view/selection/filters/legacy_filters.h"
#include "view/selection/filters/view_filters.h"

namespace {

using Row = ObjectGroupRule_s;

// The property fills two neighbouring fields of the row. An empty joint works like "&&", and open
// and close count the parentheses before and after the row.
Row rule(const char* category, const char* property, const char* condition, const char* value, const char* joint = "", int open = 0,
         int close = 0) {
    return {open, true, category, property, property, condition, "", value, close, joint};
}
Row part(const char* property, const char* condition, const char* value) { return rule("co_part", property, condition, value); }

class Filters : public testing::Test {
protected:
    Filters() {
        system.NewModel();
        add("COLUMN", "HEA300", 3000);
        add("BEAM", "IPE400", 6000);
        // The bar, the quotes and the backslash have meanings in the row text or in expressions,
        // so they show whether names survive both. The length of 6000.4 passes "== 6000" by
        // tolerance and "> 6000" as well.
        add("A|B \"x\"\\", "IPE300", 6000.4);
    }
    void add(const char* name, const char* profile, double length) {
        db_part_s beam;
        beam.name = name;
        beam.profile = profile;
        beam.material = "S235JR";
        ids.push_back(models().CreateBeam(beam, {0, 1000.0 * ids.size(), 0}, {length, 1000.0 * ids.size(), 0}));
    }
    std::string Passing(selFilter_c& filter) {  // "ac": the first and the third
        std::string letters;
        for (size_t i = 0; i < ids.size(); ++i)
            if (filter.PassesFilter(ids[i], false)) letters += char('a' + i);
        return letters;
    }
    // Takes the rows through their text form on purpose, so that a loss in writing or reading
    // shows in the letters.
    std::string Passing(const ObjectGroupRules_t& rows) {
        selFilter_c filter;
        filter.SetRowsFromText(sel_rules_to_text(rows));
        return Passing(filter);
    }
    void Write(const std::string& file, const std::string& text) {
        writeFile(system / "hall/attributes/" + file, text);
        // Without this, a file written again under the same name could still be read with its
        // earlier content.
        ClearAttributeFileCache();
    }

    System system;
    Ids_t ids;
};

}  // namespace

TEST_F(Filters, PassWhatTheirRowsSay) {
    const std::string assembly = std::to_string(models().GetAssemblyOf(ids[1])), id = std::to_string(ids[2]);
    const std::unique_ptr<coCommonObject_c> noted(models().GetObject(ids[1]));
    ASSERT_TRUE(noted->SetProperty("comment", "to check") && noted->Modify());
    // No rows pass everything. A row about bolts alone passes no part; beside a row about parts it
    // drops out, even with "||", where counting it as true would pass all three. "&&" binds
    // tighter than "||": COLUMN || BEAM && IPE* gives "ab", and parentheses around the two names
    // give "b". "column BEAM" means either name in any case. Values with quotes or "||" inside
    // stay plain text, and an unknown condition passes nothing.
    const std::pair<ObjectGroupRules_t, const char*> cases[] = {
        {{}, "abc"},
        {{part("comment", "==", "\"to check\"")}, "b"},
        {{part("comment", "==", "")}, "ac"},
        {{rule("TemplateCategory", "USERDEFINED.comment", "*BEGINS*", "to")}, "b"},
        {{part("proNAME", "==", "column BEAM")}, "ab"},
        {{part("proNAME", "!=", "COLUMN BEAM")}, "c"},
        {{part("proPROFILE", "*NOTENDS*", "300")}, "b"},
        {{part("proNAME", ">", "BZ")}, "a"},
        {{part("proNAME", "*ENDS*", "\\")}, "c"},
        {{part("proNAME", "*CONTAINS*", "A|B")}, "c"},
        {{part("proNAME", "==", "x\")==1||match(\"a\",\"a")}, ""},
        {{part("proPHASE", "==", "1")}, "abc"},
        {{part("proPHASE", "==", "7||1")}, ""},
        {{part("proPHASE", "==7||1>", "0")}, ""},
        {{rule("TemplateCategory", "LENGTH", "==", "6000")}, "bc"},
        {{rule("TemplateCategory", "LENGTH", ">", "6000")}, "c"},
        {{rule("TemplateCategory", "ASSEMBLY.WEIGHT", ">", "330")}, "b"},  // 265, 398 and 253 kg by the tables
        {{rule("co_assembly", "proId", "==", assembly.c_str())}, "b"},
        {{rule("co_object", "proId", "!=", id.c_str())}, "ab"},
        {{rule("co_bolt", "proSIZE", "==", "20")}, ""},  // about none of them
        {{rule("co_bolt", "proSIZE", "==", "20"), part("proNAME", "==", "BEAM")}, "b"},
        {{rule("co_bolt", "proSIZE", "==", "20", "||"), part("proNAME", "==", "BEAM")}, "b"},
        {{rule("co_part", "proNAME", "==", "BEAM", "||"), rule("co_bolt", "proSIZE", "==", "20", "&&", 1),
          rule("co_bolt", "proSIZE", "==", "20", "||", 0, 1), rule("co_bolt", "proSIZE", "==", "24")},
         "b"},
        {{rule("co_bolt", "proSIZE", "==", "20", "||", 1), rule("co_bolt", "proSIZE", "==", "24", "&&", 0, 1),
          part("proNAME", "==", "BEAM")},
         "b"},
        {{rule("co_part", "proNAME", "==", "COLUMN", "||"), part("proNAME", "==", "BEAM"), part("proPROFILE", "==", "IPE*")}, "ab"},
        {{rule("co_part", "proNAME", "==", "COLUMN", "||", 1), rule("co_part", "proNAME", "==", "BEAM", "&&", 0, 1),
          part("proPROFILE", "==", "IPE*")},
         "b"},
    };
    for (const auto& [rows, expected] : cases) EXPECT_EQ(Passing(rows), expected) << sel_rules_to_text(rows);
}

TEST_F(Filters, RowsOnOneAssemblyComeTogether) {
    const auto onAssembly = [](const char* value, const char* joint) { return rule("co_assembly", "proNAME", "==", value, joint); };
    ObjectGroupRules_t rows{onAssembly("A", "&&"), part("proNAME", "==", "P"), onAssembly("B", "&&"), onAssembly("C", "||"),
                            rule("co_part", "proNAME", "==", "D", "", 2)};
    // Building the filter moves the three assembly rows together, where they become
    // fSolveFilter(0), and reorders rows itself, as the text below shows. The joints keep their
    // places: "&&" after the first group, "||" after the second. The two parentheses that D opens
    // are closed at the end, with a message in the log.
    EXPECT_EQ(selCompiledFilter_c(rows).GetTopExpression(), "fSolveFilter(0)&&fSolveFilter(1)||((fSolveFilter(2)))");
    std::string order;
    for (const Row& row : rows) order += row.value;
    EXPECT_EQ(order, "ABCPD");
    EXPECT_NE(system.TakeLog().find("More parentheses opened than closed"), std::string::npos);
}

TEST_F(Filters, ExpressionsAndTextsHaveTheirFixedForms) {
    std::string text;
    RuleToFilterExpression(text, rule("co_part", "proNAME", "==", "BEAM COLUMN", "", 1), true);
    // For objects that are not parts the row yields 1, which changes nothing in a chain of "&&".
    EXPECT_EQ(text, R"x(( if ((fContPro("co_part","proOBJECT_TYPE")==2||fContPro("co_part","proOBJECT_TYPE")==73)) then (()x"
                    R"x(match(fContPro("co_part","proNAME"),"BEAM COLUMN")==1||match(fContPro("co_part","proNAME"),"BEAM")==1||)x"
                    R"x(match(fContPro("co_part","proNAME"),"COLUMN")==1)) else (1) endif &&)x")
        << "one name of two words, or one of two names";
    EXPECT_EQ(RuleDateValueToExpression("2 albl__days_before_review_date"), "(fCurDate()-172800)");
    EXPECT_EQ(RuleDateValueToExpression("0 albl__days_before_review_date"), "(fCurDate()+0)");
    // 30000 days are 30000 * 86400 = 2592000000 seconds, more than a signed 32-bit number holds;
    // so is the date in 2040 below.
    EXPECT_EQ(RuleDateValueToExpression("in 30000 days"), "(fCurDate()+2592000000)");
    EXPECT_EQ(RuleDateValueToExpression("01.01.2040"), "2208988800");
    EXPECT_EQ(RuleDateValueToExpression("1||days"), std::nullopt);

    // The second row breaks off after two fields and is dropped, while the first is kept whole.
    const std::string old = "|||co_part|==|albl_Equals|proNAME|albl_Name|B1|1|0|0|0|co_part|cut off";
    EXPECT_EQ(sel_rules_to_text(sel_rules_from_text(old)), "1|co_part|==|albl_Equals|proNAME|albl_Name|B1|1|0|0|");
}

TEST_F(Filters, FilesAreReadWholeOrNotAtAll) {
    const ObjectGroupRules_t rows{rule("TemplateCategory", "LENGTH", "==", "3000 12.3456", "||"), part("proNAME", "==", "")};
    // The slash becomes an underscore, so the file stays in the attribute folder whatever name is
    // given.
    const std::string path = GetObjectGroupSavePath("../short", ".SObjGrp");
    ASSERT_EQ(path, system / "hall/attributes/.._short.SObjGrp");
    ASSERT_TRUE(WriteObjectGroupFile(path, rows));
    ASSERT_TRUE(sel_load_select_filter("../short"));
    EXPECT_EQ(sel_copy_select_filter()->GetRows(), rows);

    const std::string good = readFile(path);
    // Each pair changes the first match in a good file: the count, the number 1.05, a category, a
    // joint, or a missing property line.
    const std::pair<std::string, const char*> damages[] = {{"Count= 2", "Count= 1"}, {"Count= 2", "Count= 2000000000"}, {"1.05", "1.06"},
                                                           {"co_part", "co_prat"},   {"\"||\"", "\"||1||\""},           {"proNAME\n", ""}};
    for (const auto& [from, to] : damages) {
        Write("bad.SObjGrp", std::string(good).replace(good.find(from), from.size(), to));
        EXPECT_FALSE(sel_load_select_filter("bad")) << to;
        EXPECT_NE(system.TakeLog().find("Filter file corrupt"), std::string::npos);
        // The filter loaded from "short" is still in force and passes only the beam of 3000.
        EXPECT_EQ(Passing(*sel_copy_select_filter()), "a");
    }
    // A presentation filter that cannot be found passes nothing, where an empty list of rows would
    // pass everything.
    EXPECT_EQ(Passing(*sel_get_presentation_filter("nowhere")), "");
    EXPECT_EQ(Passing(*sel_get_presentation_filter("Steel parts")), "abc");
    EXPECT_EQ(Passing(*sel_get_presentation_filter("Concrete parts")), "");
    EXPECT_EQ(Passing(*sel_get_presentation_filter("Bolts")), "");
}

TEST_F(Filters, OldRecordsBecomeRows) {
    // Keeps profiles IPE* and shuts out the name BEAM, which leaves the third beam. The space
    // before BEAM must not count, or the second would pass too.
    Write("old.msf", "profile_enable 1\nprofile \"IPE*\"\npartname_enable 1\nnot_partname_enable 1\npartname \" BEAM\"\n");
    ASSERT_TRUE(sel_load_select_filter("old"));
    EXPECT_EQ(Passing(*sel_copy_select_filter()), "c");

    std::vector<std::byte> view(4088);
    view[0] = view[20] = std::byte(1);  // only outside components; by profile
    // The span covers the literal's closing zero too, so the text in the record is ended.
    std::ranges::copy(std::as_bytes(std::span("HEA*")), view.begin() + 542);
    const auto filter = sel_create_drawing_filter_from_record(view);
    EXPECT_EQ(Passing(*filter), "a");
    EXPECT_EQ(filter->GetRows().back().property, "proIsComponent");

    std::string text;
    // The same bit 0x10 switches the field on, negates it and marks its value, so every beam not
    // named BEAM passes.
    sel_view_filter_text_from_model_record({.enabled = 0x10, .negated = 0x10, .values = {{0x10, "BEAM"}}, .attributes = {}}, text);
    EXPECT_EQ(Passing(sel_rules_from_text(text)), "ac");
}

TEST_F(Filters, EachCategoryOffersItsPropertiesOnce) {
    for (const auto& category : ListCategories()) {
        diaProperties_t list;
        ASSERT_TRUE(BuildPropertyList(category.GetName(), list)) << category.GetName();
        std::set<std::string> labels;
        for (const auto& property : list) EXPECT_TRUE(labels.insert(property.GetTranslatedLabel()).second) << property.GetName();
    }
    diaProperties_t list;
    BuildPropertyList("co_part", list);
    EXPECT_EQ(list.front().GetName(), "proNAME");
    const std::unique_ptr<coCommonObject_c> beam(models().GetObject(ids[0]));
    // Runs without a check for the end, so the list must contain a separator. The properties
    // before it must all have a value on a plain beam.
    for (auto property = list.begin(); property->GetName() != diaSeparatorName; ++property) {
        PropertyValue_s value;
        EXPECT_TRUE(beam->GetProperty(property->GetName(), value)) << property->GetName();
    }
}
