/*
 * Publishes a model as a web page through the program's own dialog and checks what lands on disk,
 * then what the dialog previews. The model holds parts that are fitted, bent, sloping, chamfered
 * and curved. In the first test one lambda fills in the dialog and presses its button, so the
 * rounds differ by target and format alone. An answer to a question is queued before the press
 * that raises it.
 */
#include "misc/publishing/web_page.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "corpa/records/part.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

namespace drive = fenestra::drive;

namespace {

constexpr const char *dialog = "PublishAsWebPage", *ok = "pushbutton_21";

db_part_s part(const char* profile) {
    db_part_s part;
    part.name = "PART";
    part.profile = profile;
    part.material = "S235JR";
    part.group = "3";
    return part;
}

void makeParts() {  // of every kind, with planes that cut them
    db_part_s beam = part("IPE200");
    const int cut = models().CreateBeam(beam, {0, 0, 0}, {3000, 0, 0});
    // The plane through these points meets the beam 200 short of its end and leans from x = 2800
    // at z = 0 to x = 2860 at z = 900, so the cut is not square.
    const Vector_c slanting[] = {{2800, 0, 0}, {2800, 900, 0}, {2860, 0, 900}};
    EXPECT_TRUE(models().CreateFitting(cut, slanting));
    for (const int turn : {0, 1}) {
        db_part_s bent = part("UPN200");
        bent.place = {1, turn, 2, 20, 0, 15, {}, {}};
        const double y = 1500 + turn * 1500;
        models().CreatePolybeam(bent, {{0, y, 0}, {2000, y + 500, 0}, {2500, y + 1500, 500}});
    }
    for (const int depth : {0, 1, 2}) {
        db_part_s plate = part("PL60");
        plate.place.depth = depth;
        plate.place.depthOffset = 30;
        const double x = 4000 + depth * 1000;
        const int id = models().CreatePlate(plate, {{x, 0, 0}, {x + 600, 0, 100}, {x + 600, 500, 100}, {x, 500, 0}});
        models().SetCornerChamfer(id, 1, {{}, 1, 0, 160, 130});
        models().SetCornerChamfer(id, 2, {{}, 2, 0, 160, 0});
    }
    beam.place = {1, 0, 0, 10, 0, 5, {}, {}};
    models().CreateCurvedBeam(beam, {4000, 2000, 0}, {5500, 2900, 100}, {7000, 2000, 0});
    models().CommitChanges();
}

// A file that is missing gives an empty string, so a page that was not written fails in the checks
// on its text.
std::string read(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

}  // namespace

TEST(WebPage, StandsBesideTheModelThatItNames) {
    System system;
    system.NewModel();
    makeParts();
    const std::string folder = system / "page", page = folder + "/index.html";
    const auto publish = [&](const std::string& target, const char* format) {
        system.Run("diaPublishAsWebPageCB");
        EXPECT_TRUE(drive::SetCheck(dialog, "OpenPage", false));
        // The title holds angle brackets, an ampersand and quotes, which must come out escaped in
        // the heading.
        EXPECT_TRUE(drive::Type(dialog, "PageTitle", "Hall <1> & \"2\""));
        EXPECT_TRUE(drive::Choose(dialog, "PublishAs", format));
        EXPECT_TRUE(drive::Type(dialog, "PublishTo", target));
        system.Press(dialog, ok);
    };
    // The name my.model gets .xml added because .model is no ending of that format, while
    // hall.ZSOL stays as typed, capitals included.
    for (const auto& [format, entered, written] : {std::tuple("0", "my.model", "my.model.xml"), {"1", "hall.ZSOL", "hall.ZSOL"}}) {
        // The second round finds the page of the first and is asked about it.
        if (tool_exist_file(page)) system.Answer("Replace it?", 1);
        publish(folder + "/" + entered, format);
        const std::string text = read(page);
        EXPECT_NE(text.find("<h1>Hall &lt;1&gt; &amp; &quot;2&quot;</h1>"), text.npos) << text;
        EXPECT_NE(text.find("data-model=\"" + std::string(written) + "\""), text.npos) << text;
        EXPECT_GT(tool_get_file_size(folder + "/" + written), 1000);
        EXPECT_TRUE(read(folder + "/" + written + ".js").starts_with("publishedModel(\"H4sI")) << "gzipped, as Base64";
        EXPECT_TRUE(tool_exist_file(folder + "/viewer.js"));
    }

    const std::string before = read(page);
    ASSERT_TRUE(tools::SaveFile(page, "mine"));
    // Answer 2 declines: the page stays as it is, and the model file is not written either.
    system.Answer("Replace it?", 2);
    publish(folder + "/other.xml", "0");
    EXPECT_EQ(read(page), "mine");
    EXPECT_FALSE(tool_exist_file(folder + "/other.xml"));

    const std::string root = webPublishTemplateRoot(), inside = webPublishTemplateFolder("Vorsk viewer");
    // Counts files and folders at every depth, so even an empty folder left among the templates
    // would show.
    const auto count = [&] { return std::distance(std::filesystem::recursive_directory_iterator(root), {}); };
    const auto files = count();
    publish(inside + "/page/model.xml", "0");
    EXPECT_EQ(count(), files) << "a template does not grow into itself";

    selt_unselect_all();
    cmdWebPublish_t nothing;
    nothing.selectedOnly = true;
    nothing.outputFolder = system / "nothing";
    EXPECT_FALSE(webPublishExecute(nothing));
}

TEST(WebPage, ItsDialogShowsWhatAPartWouldTell) {
    System system;
    system.NewModel();
    system.Run("diaPublishAsWebPageCB");
    EXPECT_EQ(drive::Text(dialog, "Preview"), "");
    makeParts();
    EXPECT_TRUE(drive::Choose(dialog, "radiobox_3756", "1"));
    EXPECT_EQ(drive::Text(dialog, "Preview"), "PART\nS235JR");
    EXPECT_TRUE(drive::Choose(dialog, "TooltipOM", "Part with its size and weight"));
    EXPECT_TRUE(drive::Text(dialog, "Preview").starts_with("PART  IPE200  S235JR\n")) << drive::Text(dialog, "Preview");
    EXPECT_TRUE(drive::Type(dialog, "PublishTo", "x/model.xml"));
    EXPECT_TRUE(drive::Choose(dialog, "PublishAs", "1"));
    // Three fields are joined to be checked at once: the path has changed from .xml to .zsol, the
    // preview is empty and the tooltip is back at Default.
    EXPECT_EQ(drive::Text(dialog, "PublishTo") + drive::Text(dialog, "Preview") + drive::Text(dialog, "TooltipOM"), "x/model.zsolDefault");
}
