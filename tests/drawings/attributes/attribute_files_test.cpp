/*
 * Writes records to attribute files and reads them back, checking the text on disk, the tolerance
 * for damaged input, the names of files and the folders they are found in. Sample_s stands in for
 * a dialog's record, and the layouts and the map below tell the reader and writer which fields it
 * has and which dialogs use it. The fixture installs both tables for each test, so a test may
 * replace them without harm to the next.
 */
#include "base/attributes/attribute_files.h"

#include <gtest/gtest.h>

#include "base/attributes/attribute_lists.h"
#include "base/attributes/attribute_resources.h"
#include "base/options/opt_options.h"
#include "drawings/attributes/drawing_resources.h"
#include "fundora/directory.h"
#include "fundora/text.h"
#include "support/system.h"

namespace {

struct View_s {
    int label_colour = 7, cre_end_views_en = 0;
    char aDrawingViews[64]{};
};
// The name takes seven bytes and a terminator, which makes it easy to overrun. The two nested
// records have the same type, so that a filter can be told from an ordinary view.
struct Sample_s {
    char name[8] = "old";
    double w_Pitch = 1;
    int count = 1, dl_en = 0;
    char letter = 'x';
    View_s dv, filter;

    // Leaves out the filter and the view's text, and %g rounds to six digits, so exact numbers
    // have to be compared on the field itself.
    std::string Text() const {
        return tools::FormatText("%s|%g|%d|%d|%c|%d|%d", name, w_Pitch, count, dl_en, letter, dv.label_colour, dv.cre_end_views_en);
    }
};

constexpr gr_resource_field_t viewFields[] = {GR_FIELD(View_s, label_colour), GR_FIELD(View_s, cre_end_views_en),
                                              GR_FIELD(View_s, aDrawingViews)};
constexpr gr_resource_field_t sampleFields[] = {
    GR_FIELD(Sample_s, name),   GR_FIELD(Sample_s, w_Pitch),   GR_FIELD(Sample_s, count),        GR_FIELD(Sample_s, dl_en),
    GR_FIELD(Sample_s, letter), GR_NESTED(Sample_s, dv, view), GR_NESTED(Sample_s, filter, view)};
constexpr gr_resource_t layouts[] = {{"sample", sampleFields}, {"view", viewFields}};
// Three dialogs share one layout, so differences between them in the tests come from the dialog's
// name and not from its fields.
constexpr gr_resource_map_entry_t names[] = {{"d", "sample"}, {"wdraw_dial", "sample"}, {"dia_welding_attr", "sample"}};

class AttributeFiles : public testing::Test {
protected:
    AttributeFiles() {
        system.NewModel();
        SetAttributeResourceTable(layouts);
        SetAttributeResourceMap(names);
    }
    std::string File(const std::string& name) const { return system / ("hall/attributes/" + name); }

    System system;
};

}  // namespace

TEST_F(AttributeFiles, ComeBackAsTheyWereWritten) {
    // The line break and the quote need escaping: the file holds \001 for the CR LF pair and a
    // doubled quote. Reading gives back a plain LF, which is why the text expected below has no
    // CR.
    const Sample_s sample{.name = " a\r\nb\"", .w_Pitch = 12.5, .count = -3, .dl_en = 1, .letter = 'q', .dv = {}, .filter = {}};
    ASSERT_TRUE(WriteAttributeFile("a.x", &sample, "d", "d"));
    EXPECT_TRUE(
        readFile(File("a.x"))
            .starts_with(
                "settings_begin\nd.name \" a\001b\"\"\nd.w_Pitch 12.500000\nd.count -3\nd.dl_en 1\nd.letter q\nd.dv.label_colour 7\n"));
    for (const bool isCompressed : {true, false}) {
        // The compressed file must not begin with readable text, yet it reads back the same.
        // Without a prefix the keys start at the field, as "name" and not "d.name".
        ASSERT_TRUE(optOptions_c::Get().SetBool("QZ_USE_FILE_COMPRESSION", isCompressed));
        ASSERT_TRUE(WriteAttributeFile("a.x", &sample, "d", nullptr));
        EXPECT_EQ(readFile(File("a.x")).starts_with("settings_begin\nname "), !isCompressed);
        Sample_s read;
        ASSERT_TRUE(ReadAttributeFileFromFolders("a.x", &read, "d"));
        EXPECT_EQ(read.Text(), " a\nb\"|12.5|-3|1|q|7|0");
    }
}

TEST_F(AttributeFiles, KeepTheDigitsOfSmallNumbers) {
    // Six decimals, as in 12.500000 above, would turn this into 0.000012, so the writer has to
    // keep more digits for it.
    const Sample_s sample{.w_Pitch = 1.17e-5, .dv = {}, .filter = {}};  // an expansion
    Sample_s read;
    ASSERT_TRUE(WriteAttributeFile("a.x", &sample, "d", nullptr) && ReadAttributeFileFromFolders("a.x", &read, "d"));
    EXPECT_EQ(read.w_Pitch, sample.w_Pitch);
}

TEST_F(AttributeFiles, GiveWhatCanBeReadOfThem) {
    using namespace std::string_literals;
    // A later line wins over an earlier one, so count 2 and then count 3 gives 3, and words after
    // the number are ignored. Numbers that are not finite or do not fit leave the field as it was,
    // while a bare "name" empties it. Text without quotes keeps single spaces but ends at the
    // wider gap, so "a b  \tc" gives "a b".
    const struct {
        // Text is cut between characters: "123456" takes six of the seven bytes, and the two bytes
        // of ä no longer fit. Bytes that are not UTF-8 are taken as Latin letters, and a byte
        // order mark selects UTF-8 or UTF-16.
        std::string content, values;
        // The prefix wdraw_dial turns colour 3 into 153, while the same key without it stays 3.
        // Likewise w_cc sets w_Pitch under its dialog's prefix alone.
        const char* dialog = "d";
    } cases[] = {
        {"", "old|1|1|0|x|7|0"},
        {"\nsome text\ncount 2\n\tcount\t3 apples\r\nd.dv.label_colour 9\ndv 4\ncount.x 5\n", "old|1|3|0|x|9|0"},
        {"count x\nw_Pitch nan\nw_Pitch 1e999\ncount 99999999999\nletter\n", "old|1|1|0|x|7|0"},
        {"name\n", "|1|1|0|x|7|0"},
        {"name   a b  \tc\n", "a b|1|1|0|x|7|0"},
        {"name \"a\tb\"\n", "a\tb|1|1|0|x|7|0"},
        {"count 2\nname \"cu", "cu|1|2|0|x|7|0"},
        {"name \"123456ä" + std::string(100000, 'x') + "\"\n" + std::string(100000, 'k') + " 1\ncount 2", "123456|1|2|0|x|7|0"},
        {"name \"Tr\xE4ger\"\n", "Träger|1|1|0|x|7|0"},
        {"\xEF\xBB\xBFname \"ä\"\n\xFF\0\xC3"s, "ä|1|1|0|x|7|0"},
        {"\xFF\xFEn\0a\0m\0e\0 \0\xE4\0\r\0\n\0"s, "ä|1|1|0|x|7|0"},
        {"dl_en 0\ndv.cre_end_views_en 0\n", "old|1|1|1|x|7|0"},                // check boxes come back on
        {"wdraw_dial.dv.label_colour 3\n", "old|1|1|0|x|153|0", "wdraw_dial"},  // as old releases wrote it
        {"dv.label_colour 3\n", "old|1|1|0|x|3|0", "wdraw_dial"},
        {"dia_welding_attr.w_cc 50\ndia_welding_attr.name\n", "old|50|1|0|x|7|0", "dia_welding_attr"},
        {"w_cc 50\ncount 4\n", "old|1|4|0|x|7|0", "dia_welding_attr"},
    };
    for (const auto& [content, values, dialog] : cases) {
        writeFile(File("a.x"), content);
        // A new sample for each case, so that fields the content does not set show their defaults.
        Sample_s sample;
        EXPECT_TRUE(ReadAttributeFileAtPath(File("a.x"), &sample, dialog));
        EXPECT_EQ(sample.Text(), values) << content.substr(0, 80);
    }
}

TEST_F(AttributeFiles, StayWholeWhenWritingFailsHalfway) {
    writeFile(File("a.x"), "count 5\n");
    // The layout of "view" is now gone, so writing fails at the nested dv, after the plain fields
    // before it. The old content must survive that.
    SetAttributeResourceTable(std::span(layouts).first(1));  // without the nested record
    Sample_s sample;
    EXPECT_FALSE(WriteAttributeFile("a.x", &sample, "d", nullptr));
    EXPECT_EQ(readFile(File("a.x")), "count 5\n");
    EXPECT_FALSE(WriteAttributeFile("../a.x", &sample, "d", nullptr));
    EXPECT_FALSE(ReadAttributeFileFromFolders("../attributes/a.x", &sample, "d"));
    EXPECT_FALSE(ReadAttributeFileFromFolders("a.x", &sample, "unknown"));
}

TEST_F(AttributeFiles, KnowTheirCheckBoxesByName) {
    Sample_s sample;
    ASSERT_TRUE(SetAttributeEnableFields("d", &sample, 1));
    EXPECT_EQ(sample.Text(), "old|1|1|1|x|7|1");
    // Both view records have this field, but switching the check boxes on reaches dv and passes
    // over the filter.
    EXPECT_EQ(sample.filter.cre_end_views_en, 0) << "in a filter they are values";
    // The ending of a name is not enough to make a check box: these two end in _enable and _en and
    // are still none.
    EXPECT_FALSE(IsEnableField("m3_options", "new_enable"));
    EXPECT_FALSE(IsEnableField("d", "use_end_en"));
    EXPECT_EQ(gr_get_dialog_layout_name("cuview_label_a5_dial"), "gr_view_ref_mark_content_at_t");
}

TEST_F(AttributeFiles, GetNamesThatAreNoPaths) {
    // Separators and colons become underscores while dots stay, and an extension already there is
    // not added twice. The long name is cut to 252 letters, which with ".prt" makes 256.
    const std::pair<std::string, std::string> cases[] = {{"", "e3.prt"},
                                                         {"a/b:c\\..", "a_b_c_...prt"},
                                                         {"standard.prt", "standard.prt"},
                                                         {std::string(300, 'n') + ".prt", std::string(252, 'n') + ".prt"}};
    for (const auto& [name, file] : cases) EXPECT_EQ(SanitizeAttributeFileName(".prt", name), file);
}

TEST_F(AttributeFiles, AreListedOnceFromAllFoldersInWhichTheyAreFound) {
    // The firm directory is shared by the whole program, so it is put back at the end.
    const std::string firmBefore = sysSystemDirectories_c::GetFirmDirectory();
    sysSystemDirectories_c::SetFirmDirectory(system / "firm");
    // With nothing found, the list holds a single blank and is not empty.
    EXPECT_EQ(ListAttributeFilesToVector(".x"), grNames_t{" "});
    for (const char* file : {"hall/attributes/b.x", "hall/attributes/old_b.x", "hall/attributes/c.xy", "hall/unfound.x", "firm/b.x",
                             "firm/Z.X", "firm/attributes/standard.x", "firm/z.x"})
        writeFile(system / file, "");
    EXPECT_EQ(ListAttributeFilesToVector(".x"), grNames_t{" "}) << "until the cache is cleared";
    ClearAttributeFileCache();
    // The names given come first, then "standard", then the rest. b lies in two folders but is
    // listed once, z is not repeated after the given one, and c.xy and the file outside the
    // folders are missing.
    EXPECT_EQ(ListAttributeFilesToVector(".x", {"<none>"}, {"z", "<none>"}), (grNames_t{"z", "<none>", "standard", "Z", "b", "old_b"}));
    // The firm has a b.x as well, but the model's is found first.
    EXPECT_EQ(FindAttributeFileInFolders("b.x"), File("b.x"));

    // The empty entry before the first semicolon excludes nothing. "old" takes out old_b, and "Z"
    // takes out Z but leaves z, so case counts.
    ASSERT_TRUE(optOptions_c::Get().SetString("QZ_ATTRIBUTE_FILE_EXCLUDE_LIST", ";old;Z"));
    FillAttributeFileField("sel_filter", ".x", 1);
    EXPECT_TRUE(fenestra::drive::SetToolOption("main_frame", "sel_filter", "z"));
    EXPECT_EQ(ListAttributeFilesToVector(".x"), (grNames_t{"standard", "b", "z"}));
    sysSystemDirectories_c::SetFirmDirectory(firmBefore);
}
