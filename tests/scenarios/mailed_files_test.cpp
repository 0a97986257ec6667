// What others send may have lost something on its way. Whoever opens it is told what.

#include <gtest/gtest.h>

#include <filesystem>

#include "fundora/file.h"
#include "support/host_program.h"

namespace fs = std::filesystem;

namespace {

// Makes the model by its dialog. Only the first run of a home needs it; the later ones open the
// model by its path.
constexpr char newModel[] = "action FileNew\nset NewModelDialog ModelNameTextField Base\npush NewModelDialog NewModelOkButton\n";

// In a DXF file, lines with a group code and lines with its value take turns. The block GROUND has
// the flag 4, an external reference, and names ground_floor.dxf as its source. Entities must end
// with a line break, because the end of the section follows at once.
std::string drawingWith(const std::string& entities) {
    return "0\nSECTION\n2\nBLOCKS\n0\nBLOCK\n2\nGROUND\n70\n4\n10\n0\n20\n0\n30\n0\n1\nground_floor.dxf\n0\nENDBLK\n0\nENDSEC\n"
           "0\nSECTION\n2\nENTITIES\n" +
           entities + "0\nENDSEC\n0\nEOF\n";
}
// Nothing here asks whether the block is defined, so a test can insert one that the drawing lacks.
std::string insertOf(const std::string& block) { return "0\nINSERT\n8\n0\n2\n" + block + "\n10\n0\n20\n0\n30\n0\n"; }

}  // namespace

TEST(MailedModel, TellsWhichFilesItNeeds) {
    HostProgram program;
    const std::string model = program.home / "VorskGirdexModels/Base", catalog = model + "/profdb.bin";
    ASSERT_EQ(program.Run(newModel).code, 0);
    // The attribute must be defined before the next run opens the model, since that run fills it
    // in for a column.
    ASSERT_TRUE(tools::SaveFile(
        model + "/objects.inp",
        "column(0, \"Column\")\n{ tab_page(\"Boiler\", \"Boiler\", 12) { attribute(\"BOILER_NO\", \"Boiler number\", string, \"%s\", no, "
        "none, \"0.0\", \"0.0\", 374, 8, 260) { value(\"\", 0) } } }\n"));
    const HostProgram::Result_s made = program.Run(
        "action ColumnProperties\npush column_attrib more\nset column_1 BOILER_NO 7\npush column_1 OK_button\npush column_attrib ok\n"
        "action CreateColumn\nkeyin 0,0\naction Interrupt\naction SelectAll\naction NumberModified\naction CreateSinglePartDrawings\n"
        "action acmd_save_model\n",
        {model});
    ASSERT_EQ(made.code, 0) << made.output;
    fs::remove(model + "/objects.inp");
    const std::string whole = tools::LoadFile(runFolder() + "/catalogs/profdb.bin").value_or("");
    // Sizes are wrong as long as the catalog is damaged.
    for (const char* expected : {"expect \"BOILER_NO (1)\"\n", "", "expect \"profdb.bin\"\n", "expect \"profdb.bin\"\n"}) {
        const bool isCatalogNext = std::string_view(expected).find("profdb") != std::string_view::npos;
        if (isCatalogNext) tools::SaveFile(catalog, whole.substr(0, whole.size() / 3));
        const HostProgram::Result_s used = program.Run(expected + std::string("parts\n"), {model});
        EXPECT_EQ(used.code, 0) << expected << used.output;
    }
    // The catalog is still damaged in this last run, so the output is only searched for the two
    // names, and the exit code is not asked for.
    fs::remove_all(model + "/drawings");
    fs::remove(model + "/options_model.db");
    const HostProgram::Result_s used = program.Run("parts\n", {model});
    for (const char* lost : {"W [P\\1]", "options_model.db"}) EXPECT_NE(used.output.find(lost), std::string::npos) << used.output;
}

TEST(MailedDrawing, TellsWhatItDoesNotShow) {
    const std::string line = "0\nLINE\n8\n0\n10\n0\n20\n0\n11\n9000\n21\n0\n";
    // An empty text means that no message is expected. GROUND is defined but lies in another file,
    // PUMP is not defined at all, and the last drawing has no entities.
    const struct {
        std::string entities, told;
    } cases[] = {{line, ""}, {line + insertOf("GROUND"), "ground_floor.dxf"}, {line + insertOf("PUMP"), "PUMP"}, {"", "hold no shapes"}};
    for (const auto& [entities, told] : cases) {
        // A program for each case, so every drawing goes into a new model of its own.
        HostProgram program;
        const std::string file = program.home / "plan.dxf";
        ASSERT_TRUE(tools::SaveFile(file, drawingWith(entities)));
        // The message has to be announced before the point that places the drawing is keyed.
        const HostProgram::Result_s used =
            program.Run(newModel + ("file Import " + file) + "\naction InsertReferenceModel\n" +
                        (told.empty() ? "" : "expect \"" + told + "\"\n") + "keyin 0,0,0\naction Interrupt\naction acmd_save_model\n");
        EXPECT_EQ(used.code, 0) << told << "\n" << used.output;
    }
}
