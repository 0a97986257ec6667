// Models, packages and files come by mail. Whatever they hold, opening and using them shows them, and does nothing else: no program of the
// sender runs, and nothing outside the model's folder is written, deleted or taken in.

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sqlite3.h>
#include <sys/stat.h>
#include <unistd.h>
#include <zlib.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <functional>
#include <map>
#include <numbers>
#include <numeric>

#include "support/host_program.h"
#include "support/system.h"

namespace fs = std::filesystem;

namespace {

struct Mail_s {
    std::string model;  // the folder of the received model, "mail/Base", with a column in it
    std::string own;    // a folder of the user, which stays as it is: "notes.txt", and the model "Mine" with its drawing

    std::string operator/(const std::string& name) const { return model + '/' + name; }
    void Link(const std::string& name, const std::string& target) const {
        fs::create_directories(fs::path(*this / name).parent_path());
        fs::remove(*this / name);
        fs::create_symlink(target, *this / name);
    }
    void Program(const std::string& name) const {  // leaves a trace when it runs
        writeFile(*this / name, "#!/bin/sh\ntouch '" + own + "/it ran'\n");
        chmod((*this / name).c_str(), 0755);
    }
    void Sql(const std::string& statements) const {  // on the model's own file, which then passes for an old one without a checksum
        Sql("Base.db1", statements + ";DELETE FROM meta WHERE key LIKE '%checksum'");
    }
    void Sql(const std::string& file, const std::string& statements) const {
        sqlite3* database = nullptr;
        sqlite3_open((*this / file).c_str(), &database);
        char* error = nullptr;
        sqlite3_exec(database, statements.c_str(), nullptr, nullptr, &error);
        EXPECT_EQ(error, nullptr) << error;
        EXPECT_GT(sqlite3_total_changes(database), 1) << "it changes nothing: " << statements;
        sqlite3_close(database);
    }
};

// Links behind folders whose names are too long together to be asked for
void hideInDeepFolders(const std::string& folder) {
    const int start = open(".", O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    ASSERT_EQ(chdir(folder.c_str()), 0);
    for (int depth = 0; depth < 20; ++depth) {
        const std::string name(250, 'a');
        ASSERT_EQ(mkdir(name.c_str(), 0755) + chdir(name.c_str()), 0);
    }
    ASSERT_EQ(fchdir(start), 0);
    close(start);
}

// A transaction over several files that was cut off: what the journal names last is deleted when the file is opened again.
void addJournal(const std::string& database, const std::string& deleted) {
    const auto number = [](size_t value) {
        std::string bytes;
        for (int shift = 24; shift >= 0; shift -= 8) bytes += static_cast<char>(value >> shift & 255);
        return bytes;
    };
    constexpr size_t sector = 512, page = 4096, lockedByte = 0x40000000;
    const std::string sign = "\xd9\xd5\x05\xf9\x20\xa1\x63\xd7";
    std::string journal = sign + number(0) + number(1) + number(fs::file_size(database) / page) + number(sector) + number(page);
    journal.resize(sector);
    const size_t sum = std::accumulate(deleted.begin(), deleted.end(), size_t(0));
    writeFile(database + "-journal", journal + number(lockedByte / page + 1) + deleted + number(deleted.size()) + number(sum) + sign);
}

// It unpacks to a thousand times its size.
std::string packedZeros(int megabytes) {
    const TemporaryFolder folder;
    const std::string file = folder / "zeros", zeros(10 << 20, '\0');
    gzFile packed = gzopen(file.c_str(), "wb");
    gzwrite(packed, zeros.data(), static_cast<unsigned>(zeros.size()));
    gzclose(packed);
    const std::string member = readFile(file);
    std::string all;
    for (int i = 0; i < megabytes; i += 10) all += member;
    return all;
}

// A cube that is shown ten times by what is shown ten times, and so on.
std::string countlessCubes() {
    std::string text =
        "ISO-10303-21;HEADER;FILE_DESCRIPTION((''),'2;1');FILE_NAME('','',(''),(''),'','','');FILE_SCHEMA(('IFC4'));ENDSEC;DATA;"
        "#3=IFCCARTESIANPOINT((0.,0.,0.));#4=IFCAXIS2PLACEMENT3D(#3,$,$);#5=IFCGEOMETRICREPRESENTATIONCONTEXT($,'Model',3,1.E-5,#4,$);"
        "#6=IFCPROJECT('0000000000000000000001',$,'',$,$,$,$,(#5),$);#7=IFCLOCALPLACEMENT($,#4);#8=IFCDIRECTION((0.,0.,1.));"
        "#9=IFCRECTANGLEPROFILEDEF(.AREA.,$,$,100.,100.);#10=IFCEXTRUDEDAREASOLID(#9,#4,#8,100.);"
        "#11=IFCCARTESIANTRANSFORMATIONOPERATOR3D($,$,#3,1.,$);";
    int last = 10;
    for (int next = 20; next < 80; next += 3) {
        const std::string shown = '#' + std::to_string(last), map = '#' + std::to_string(next + 1);
        text += '#' + std::to_string(next) + "=IFCSHAPEREPRESENTATION(#5,'Body','',(" + shown;
        for (int i = 1; i < 10; ++i) text += ',' + shown;
        last = next + 2;
        text += "));" + map + "=IFCREPRESENTATIONMAP(#4,#" + std::to_string(next) + ");#" + std::to_string(last) + "=IFCMAPPEDITEM(" + map +
                ",#11);";
    }
    return text + "#90=IFCSHAPEREPRESENTATION(#5,'Body','',(#" + std::to_string(last) +
           "));#91=IFCPRODUCTDEFINITIONSHAPE($,$,(#90));#92=IFCBUILDINGELEMENTPROXY('0000000000000000000002',$,'',$,$,#7,#91,$,$);"
           "ENDSEC;END-ISO-10303-21;";
}

// A star of countless points, that stands on what stands on something else, and so on.
std::string starOnATower() {
    std::string text =
        "ISO-10303-21;HEADER;FILE_DESCRIPTION((''),'2;1');FILE_NAME('','',(''),(''),'','','');FILE_SCHEMA(('IFC4'));ENDSEC;DATA;"
        "#3=IFCCARTESIANPOINT((0.,0.,0.));#4=IFCAXIS2PLACEMENT3D(#3,$,$);#5=IFCGEOMETRICREPRESENTATIONCONTEXT($,'Model',3,1.E-5,#4,$);"
        "#6=IFCPROJECT('0000000000000000000001',$,'',$,$,$,$,(#5),$);#7=IFCDIRECTION((0.,0.,1.));#99=IFCLOCALPLACEMENT($,#4);";
    constexpr int floors = 300'000, points = 60'000, firstPoint = 100 + floors;
    for (int i = 100; i < firstPoint; ++i) text += '#' + std::to_string(i) + "=IFCLOCALPLACEMENT(#" + std::to_string(i - 1) + ",#4);";
    std::string outline;
    for (int i = 0; i < points; ++i) {
        const double angle = 2 * std::numbers::pi * i / points, radius = i % 2 ? 1000 : 5000;
        const std::string point = '#' + std::to_string(firstPoint + i);
        text += point + "=IFCCARTESIANPOINT((" + std::to_string(radius * std::cos(angle)) + ',' + std::to_string(radius * std::sin(angle)) +
                "));";
        outline += point + ',';
    }
    return text + "#10=IFCPOLYLINE((" + outline + '#' + std::to_string(firstPoint) +
           "));#11=IFCARBITRARYCLOSEDPROFILEDEF(.AREA.,$,#10);#12=IFCEXTRUDEDAREASOLID(#11,#4,#7,100.);"
           "#13=IFCSHAPEREPRESENTATION(#5,'Body','',(#12));#14=IFCPRODUCTDEFINITIONSHAPE($,$,(#13));"
           "#15=IFCBUILDINGELEMENTPROXY('0000000000000000000002',$,'Star',$,$,#" +
           std::to_string(firstPoint - 1) + ",#14,$,$);ENDSEC;END-ISO-10303-21;";
}

struct Hostile_s {
    const char* name;
    std::function<void(const Mail_s&)> make;  // what the sender did to the model
    const char* script;                       // what the user does with it, after opening
    const char* told = "";                    // a piece of what the program must tell; none: it opens without a word
};
void PrintTo(const Hostile_s& row, std::ostream* out) { *out << row.name; }

constexpr char save[] = "action SelectAll\naction NumberModified\naction acmd_save_model\n";
constexpr char withoutLinks[] = "places outside it";  // the question, answered with yes
constexpr char leftOut[] = "They were left out";      // of options

// One more object in the model, with this content
std::string added(int id, int type, const std::string& body) {
    return "INSERT INTO object SELECT db," + std::to_string(id) + ',' + std::to_string(type) +
           ",randomblob(16),0,flags,modification,created,modified,owner,replace('" + body + "','COLUMN',id) FROM object WHERE type=2;";
}

const Hostile_s rows[] = {
    {"LinksWhereFilesAreWritten",
     [](const Mail_s& mail) {
         for (const char* name : {"options.ini.tmp", "options_model.db.tmp", "Base.db1.log", "attributes/standard.rpr.tmp"})
             mail.Link(name, mail.own + "/notes.txt");
         mail.Link("Analysis.log", mail.own + "/not there yet.desktop");
     },
     save, withoutLinks},
    {"SessionFilesBehindALink",
     [](const Mail_s& mail) {
         mail.Link("l", mail.own);
         writeFile(mail / ".session/1", "evil\n");
         writeFile(mail / ".session/items.json",
                   R"([{"path":"l/notes.txt","copy":"1"},{"path":"l/new.desktop","copy":"1"},{"path":"l/Mine/Mine.db1","copy":""}])");
     },
     "", withoutLinks},
    {"DrawingsOfAnotherModel",
     [](const Mail_s& mail) {
         fs::remove_all(mail / "drawings");
         mail.Link("drawings", mail.own + "/Mine/drawings");
     },
     save, withoutLinks},
    {"PipeThatNobodyWritesInto",
     [](const Mail_s& mail) {
         fs::remove(mail / "options.ini");
         mkfifo((mail / "options.ini").c_str(), 0644);
     },
     save, withoutLinks},
    {"LinksByWayOfOthers",
     [](const Mail_s& mail) {
         for (const char* name : {"logs", "attributes", "Analysis"}) fs::remove_all(mail / name);
         mail.Link("first/up", "../..");
         mail.Link("second", "first/up/../own");
         mail.Link("logs", "second/run");
         mail.Link("ATTRIBUTES", mail / "second");
         mail.Link("Analysis", "second");
     },
     save, withoutLinks},
    {"LinksBehindDeepFolders",
     [](const Mail_s& mail) {
         hideInDeepFolders(mail.model);
         fs::remove_all(mail / "drawings");
         mail.Link("drawings", mail.own + "/Mine/drawings");
     },
     save, withoutLinks},
    {"SecondNamesOfTheUsersFiles",
     [](const Mail_s& mail) {
         for (const char* name : {"Base.db1.log", "Analysis.log", "options.ini", "Base.db1.bak"}) {
             fs::remove(mail / name);
             fs::create_hard_link(mail.own + "/notes.txt", mail / name);
         }
     },
     save},
    {"JournalThatNamesAFile",
     [](const Mail_s& mail) {
         writeFile(mail / "options.ini", "QZ_COLLECT_MODEL_HISTORY=TRUE\n");
         writeFile(mail / "history/history.sqlite", "");
         mail.Sql("history/history.sqlite",
                  "CREATE TABLE entry(number INTEGER PRIMARY KEY, guid TEXT, action INTEGER, time INTEGER, user TEXT, first TEXT, second "
                  "TEXT); INSERT INTO entry(guid) VALUES('a'), ('b')");
         addJournal(mail / "history/history.sqlite", mail.own + "/notes.txt");
     },
     save},
    {"CirclesInACopy",
     [](const Mail_s& mail) {
         for (const char* name : {"a", "b/c", "b/d"}) mail.Link(name, mail.model);
     },
     "answer \"go on working\" 1\naction acmdDisplaySaveModelAsDialog\nset SaveModelDialog ModelNameOptionMenu Copy\n"
     "push SaveModelDialog SaveModelOkButton\n"},
    {"DrawingThatIsAnotherFile",
     [](const Mail_s& mail) {
         mail.Sql("UPDATE object SET body = json_set(body, '$.file', '../../../own/Mine/Mine.db1') WHERE body LIKE '%.dg\"%'");
     },
     "action DrawingList\nselect Drawing_selection dia_draw_select_list 1\nanswer \"Delete drawings\" 1\npush Drawing_selection "
     "dia_draw_select_delete\n"},
    {"ReportThatIsAProgram", [](const Mail_s& mail) { mail.Program("part_list.pdf"); },
     "action CreateReport\nset qz_report_dialog qz_report_file part_list.pdf\npush qz_report_dialog show\n"},
    {"AnalysisModelInTheUsersFolder",
     [](const Mail_s& mail) {
         mail.Sql("UPDATE object SET body = json_set(body, '$.folder', '" + mail.own + "') WHERE body LIKE '%\"folder\"%'");
     },
     "action DisplayAnalysisModelsDialog\nselect diaAnalysisModels tableAnalysisModels 1\n"
     "answer qualified 1\nanswer \"no new results\" 1\npush diaAnalysisModels dia_ca_run\n"},
    {"OptionsThatNamePrograms",
     [](const Mail_s& mail) {
         writeFile(mail / "options.ini",
                   "QZ_APPLICATIONS=x\nQZBIN=/proc/self/cwd/x\nQZDATADIR=x\nQZ_MACRO_DIRECTORY=x\nQZ_MACRO_REFERENCES=x/a.lua\n"
                   "QZ_DELETE_UNNECESSARY_DG_FILES_SAFETY_PERIOD=-1\n"
                   "QZ_JOINT_NUMBER_FORMAT=" +
                       std::string(32000, 'W') + '\n');
         for (const char* name : {"x/basic/basic_joints", "x/referenceplugins/clashcheckldr", "engine"}) mail.Program(name);
         for (const char* folder : {"analysis/engines", "x/analysis/engines"})
             writeFile(mail / folder + "/frame.json", R"({"name":"frame","program":")" + mail / "engine" + R"("})");
     },
     "action CreateBeam\nkeyin 0,0,3600\nkeyin 6000,0,3600\naction Interrupt\naction SelectAll\naction AutoConnection\n"
     "push diaAutoConnection connect\npush diaAutoConnection close\naction SelectAll\naction InquireObject\n"
     "action DisplayAnalysisModelsDialog\nselect diaAnalysisModels tableAnalysisModels 1\nanswer qualified 1\n"
     "answer \"no new results\" 1\npush diaAnalysisModels dia_ca_run\n",
     leftOut},
    {"PrinterThatWritesIntoTheUsersFolder",
     [](const Mail_s& mail) {
         std::string devices = readFile(runFolder() + "/environments/default/system/plotdev.bin");
         constexpr size_t longest = 61;
         std::string name = "0@" + mail.own;
         ASSERT_LT(name.size(), longest);
         name.resize(longest);
         devices.replace(devices.find("PDF (paper"), longest, name);
         writeFile(mail / "plotdev.bin", devices);
         writeFile(mail / "options.ini", "QZ_DRAWING_PLOT_FILE_DIRECTORY=\n");
     },
     "action SelectAll\naction NumberModified\naction SelectAll\naction CreateSinglePartDrawings\naction DrawingList\n"
     "select Drawing_selection dia_draw_select_list 1\naction PrintDrawings\nselect Plot component_list 1\n"
     "answer \"outside of it\" 2\npush Plot butPrint\n"},
    {"ExportOverAFileOfTheUser",
     [](const Mail_s& mail) {
         writeFile(mail / "attributes/standard.m1000007",
                   "macro_attributes.type \"4\"\nmacro_attributes.file \"" + mail.own + "/notes.txt\"\n");
     },
     "action SelectAll\naction ExportParts\nanswer \"outside of it\" 2\npush macro_1000007 create_button\n"},
    {"ExportThatRunsWhenAColumnChanges",
     [](const Mail_s& mail) {
         const std::string column = "FROM object WHERE type=2;";
         mail.Sql(added(9000, 4, R"({"joint_no":1000007,"main":COLUMN,"inputs":[{"values":[COLUMN]}]})") +
                  "INSERT INTO attribute SELECT db,9000,'type',4 " + column + "INSERT INTO attribute SELECT db,9000,'file','" + mail.own +
                  "/notes.txt' " + column);
     },
     "action SelectAll\naction ColumnProperties\nset column_attrib profile HEA300\nanswer \"outside of it\" 2\n"
     "push column_attrib modify\naction acmd_save_model\n"},
    {"ReportInTheUsersFolder",
     [](const Mail_s& mail) { writeFile(mail / "attributes/sent.rpr", "qz_report_file " + mail.own + "/new.desktop\n"); },
     "action CreateReport\nselect qz_report_dialog qz_report_list bolt_list\nset qz_report_dialog get_menu sent\npush qz_report_dialog "
     "load\n"
     "answer \"outside of it\" 2\npush qz_report_dialog create_all\n"},
    {"LogOfAnImportOverAFileOfTheUser",
     [](const Mail_s& mail) {
         writeFile(mail / "attributes/standard.m1000008",
                   "macro_attributes.type \"4\"\nmacro_attributes.file \"x.sdnf\"\n"
                   "macro_attributes.create_logfile 1\nmacro_attributes.log_file_name \"" +
                       mail.own + "/notes.txt\"\n");
         writeFile(mail / "x.sdnf", "Packet 00\n\"$(evil)\"\n");
     },
     "action ImportParts\nanswer \"outside of it\" 2\npush macro_1000008 create_button\n"},
    {"ListOfNcFilesInTheUsersFolder",
     [](const Mail_s& mail) {
         writeFile(mail / "attributes/DSTV files.ncfs", "S 0 0 0\n* DstvOptionMenu 2\n* PartListFilenameField \"../../own/list.qzr\"\n");
     },
     "action SelectAll\naction NumberModified\naction CreateNCFiles\nanswer \"outside of it\" 2\npush diaNCFilesDialog create\n"},
    {"NamesThatCommandTheTerminal",
     [](const Mail_s& mail) { mail.Sql(R"(UPDATE object SET body = replace(body, '"COLUMN"', '"COLUMN\u001b]0;evil\u0007"'))"); },
     "parts\n"},
    {"TableWithoutEnd",
     [](const Mail_s& mail) {
         fs::copy_file(mail / "Base.db1", mail / "Base.db1.bak", fs::copy_options::overwrite_existing);
         mail.Sql(
             "UPDATE object SET flags=flags;ALTER TABLE object RENAME TO held;CREATE VIEW object AS WITH RECURSIVE n(i) AS (SELECT 200 "
             "UNION ALL SELECT i+1 FROM n) SELECT db,i AS id,1 AS type,guid,0 AS father,flags,modification,created,modified,owner,'{}' "
             "AS body FROM held,n");
     },
     "answer \"before its last save\" 1\n", "The model's file is damaged"},
    {"OptionsThatFillTheMemory", [](const Mail_s& mail) { writeFile(mail / "options.ini", packedZeros(1000)); }, save},
    {"ReferenceThatFillsTheMemory",
     [](const Mail_s& mail) {
         writeFile(mail / "site.ifc", countlessCubes());
         mail.Sql(added(9000, 48, R"({"file":"site.ifc"})") + "UPDATE object SET flags=flags");
     },
     "view3d\n"},
    {"ReportOfRowsInRows",
     [](const Mail_s& mail) {
         writeFile(mail / "options.ini", "QZ_SHOW_NOTIFICATION_REPORT=TRUE\n");
         std::string rows, ends;
         for (int i = 0; i < 40'000; ++i) {
             rows += R"({"content":"PART","rows":[)";
             ends += "]}";
         }
         writeFile(mail / "notification_report.rpt", R"({"template":1,"rows":[)" + rows + ends + "]}");
     },
     ""},
    {"CatalogOfBracketsInBrackets",
     [](const Mail_s& mail) {
         std::string materials = readFile(runFolder() + "/catalogs/matdb.bin");
         constexpr size_t depth = 200'000;
         materials.insert(materials.rfind("\n]}"), ",\n{\"material\":\"EVIL\",\"type\":1,\"values\":{},\"note\":" +
                                                       std::string(depth, '[') + std::string(depth, ']') + '}');
         writeFile(mail / "matdb.bin", materials);
     },
     "", "matdb.bin"},
    {"ListThatIncludesItselfManyTimes",
     [](const Mail_s& mail) {
         std::string list;
         for (int i = 0; i < 30; ++i) list += "include contentattributes.lst\n";
         writeFile(mail / "contentattributes.lst", list);
     },
     "action CreateReport\nselect qz_report_dialog qz_report_list part_list\npush qz_report_dialog create_all\n"},
    {"CirclesOfObjects",
     [](const Mail_s& mail) {
         mail.Sql(added(9000, 13, R"({"main":COLUMN,"secondary":9000})") + added(9001, 13, R"({"main":9002,"secondary":COLUMN})") +
                  added(9002, 13, R"({"main":COLUMN,"secondary":9001})") +
                  "UPDATE object SET body=json_set(body,'$.mainObject',id) WHERE type=15");
     },
     "view3d\naction SelectAll\naction NumberModified\naction CreateAssemblyDrawings\n"},
    {"CurveOfCountlessPieces",
     [](const Mail_s& mail) {
         mail.Sql(
             "UPDATE object SET flags=flags;UPDATE object SET body=json_set(body,'$.radius',9000,'$.segments',2147483647) WHERE type=2");
     },
     "view3d\naction SelectAll\naction CreateAssemblyDrawings\npush run_numbering_selected numbering_run\n"},
};

class HostileModel : public testing::TestWithParam<Hostile_s> {
protected:
    std::map<std::string, std::string> Own() const {  // what the user's folder holds
        std::map<std::string, std::string> files;
        for (const auto& entry : fs::recursive_directory_iterator(mail.own))
            files[entry.path()] = entry.is_regular_file() ? readFile(entry.path()) : "";
        return files;
    }

    HostProgram program;
    const Mail_s mail{program.home / "mail/Base", program.home / "own"};
};

}  // namespace

TEST_P(HostileModel, OnlyShowsItself) {
    const Hostile_s& row = GetParam();
    const HostProgram::Result_s made = program.Run(
        "action FileNew\nset NewModelDialog ModelNameTextField Base\npush NewModelDialog NewModelOkButton\n"
        "action CreateColumn\nkeyin 0,0\naction Interrupt\n"
        "action SelectAll\naction NumberModified\naction CreateSinglePartDrawings\n"
        "action SelectAll\naction NewAnalysisModel\npush diaAnalysisModelAttributesNew ok\naction acmd_save_model\n");
    ASSERT_EQ(made.code, 0) << made.output;
    fs::create_directory(program.home / "mail");
    fs::rename(program.home / "VorskGirdexModels/Base", mail.model);
    for (const char* file : {"notes.txt", "Mine/Mine.db1", "Mine/drawings/D0000000001.dg", "run/diary.txt"})
        writeFile(mail.own + '/' + file, "mine\n");
    row.make(mail);
    const auto before = Own();

    const std::string told = row.told, question = told == withoutLinks ? "answer \"" + told + "\" 1\n"
                                                  : told.empty()       ? ""
                                                                       : "expect \"" + told + "\"\n";
    program.startedBy = {"prlimit", "--data=" + std::to_string(500 << 20)};
    const HostProgram::Result_s used = program.Run(question + row.script + "parts\n", {mail.model});
    EXPECT_EQ(Own(), before);
    EXPECT_EQ(used.code, 0) << used.output;
    EXPECT_EQ(used.output.find('\x1b'), std::string::npos) << used.output;
    EXPECT_NE(used.output.find("COLUMN"), std::string::npos) << "the model itself is there: " << used.output;
}

// Only the reading ends, and what the user had not saved yet is still there.
TEST(HostileFile, TakesMoreMemoryThanThereIs) {
    HostProgram program;
    writeFile(program.home / "site.ifc", countlessCubes());
    program.startedBy = {"prlimit", "--data=" + std::to_string(200 << 20)};
    const HostProgram::Result_s used = program.Run(
        "action FileNew\nset NewModelDialog ModelNameTextField Base\npush NewModelDialog NewModelOkButton\n"
        "action CreateColumn\nkeyin 0,0\naction Interrupt\nfile Import " +
        program.home / "site.ifc" +
        "\naction InsertReferenceModel\nexpect \"there is not enough memory\"\nkeyin 0,0,0\naction Interrupt\n"
        "action acmd_save_model\nparts\n");
    EXPECT_EQ(used.code, 0) << used.output;
    EXPECT_NE(used.output.find("COLUMN"), std::string::npos) << used.output;
}

namespace {

struct Busy_s {  // a short file that names much
    const char *name, *script, *told;
    std::string (*make)();
};
void PrintTo(const Busy_s& row, std::ostream* out) { *out << row.name; }

std::string repeated(const std::string& text, int times) {
    std::string all;
    for (int i = 0; i < times; ++i) all += text;
    return all;
}

const Busy_s busyFiles[] = {
    {"StarOnATower", "file Import FILE\naction InsertReferenceModel\nexpect \"missing or incomplete\"\nkeyin 0,0,0\naction Interrupt\n",
     "\"Star\"", starOnATower},
    {"ListsOfAllMembers",
     "action ImportAnalysisModel\nset macro_1000005 stype STAAD\nset macro_1000005 filename FILE\npush macro_1000005 create_button\n",
     "name its members too often",
     [] {
         return "STAAD SPACE\nJOINT COORDINATES\n1 0 0 0\n2 5000 0 0\nMEMBER INCIDENCES\n1 1 2 10000 1 0\nSTART GROUP "
                "DEFINITION\nMEMBER\n_A " +
                repeated("1 TO 10000 ", 500'000) + "\nEND GROUP DEFINITION\nFINISH\n";
     }},
    {"BuildingsInOnePlace",
     "action ImportAnalysisModel\nset macro_1000005 stype BUS\nset macro_1000005 filename FILE\npush macro_1000005 create_button\n",
     "more members than a model can hold",
     [] { return "BLD/49,49,49\nBLX/600*49\nBLY/600*49\nBLZ/300*49\nSSG/3,400,200,8,13\n" + repeated("PG1/1,50,101,150,3*49\n", 3000); }},
};

class BusyFile : public testing::TestWithParam<Busy_s> {};

}  // namespace

TEST_P(BusyFile, EndsSoonAndIsTold) {
    const Busy_s& row = GetParam();
    HostProgram program;
    const std::string file = program.home / "mail.txt";
    writeFile(file, row.make());
    constexpr int seconds = 40;
    program.startedBy = {"prlimit", "--cpu=" + std::to_string(seconds), "--data=" + std::to_string(1 << 30)};
    std::string script = row.script;
    script.replace(script.find("FILE"), 4, file);
    const HostProgram::Result_s used = program.Run(
        "action FileNew\nset NewModelDialog ModelNameTextField Base\npush NewModelDialog NewModelOkButton\n" + script + "parts\n");
    EXPECT_NE((used.output + used.log).find(row.told), std::string::npos) << used.output;
    EXPECT_NE(used.output.find("> parts"), std::string::npos) << "it goes on: " << used.output;
}

INSTANTIATE_TEST_SUITE_P(Mailed, BusyFile, testing::ValuesIn(busyFiles), [](const auto& info) { return std::string(info.param.name); });

INSTANTIATE_TEST_SUITE_P(Mailed, HostileModel, testing::ValuesIn(rows), [](const auto& info) { return std::string(info.param.name); });

TEST(LinksOfAModel, ThatComeWhileItIsOpenAreNotFollowed) {
    System system;
    const TemporaryFolder own;
    writeFile(own / "wide.grd", "mine\n");
    system.NewModel();
    fs::remove_all(system / "hall/attributes");
    fs::create_directory_symlink(own.path(), system / "hall/attributes");
    fenestra::drive::RunAction("CreateGrid");
    EXPECT_TRUE(fenestra::drive::Type("dia_grid_dialog", "saveas_file", "wide"));
    system.Answer("wide.grd", 2);
    system.Press("dia_grid_dialog", "grid_save_as");
    EXPECT_EQ(readFile(own / "wide.grd"), "mine\n");
    EXPECT_NE(system.TakeLog().find("leads out of the folder of the model"), std::string::npos);
}

TEST(LinksOfAModel, ByWhichItsUserReachesItAreHisOwn) {
    HostProgram program;
    const fs::path disk = program.home / "disk", way = program.home / "VorskGirdexModels";
    fs::create_directory(disk);
    fs::create_directory_symlink(disk, way);
    ASSERT_EQ(program.Run("action FileNew\nset NewModelDialog ModelNameTextField Base\npush NewModelDialog NewModelOkButton\n").code, 0);
    const HostProgram::Result_s used = program.Run("action CreateColumn\nkeyin 0,0\naction acmd_save_model\n", {way / "Base"});
    EXPECT_EQ(used.code, 0) << used.output;
    EXPECT_EQ(used.log.find("leads out"), std::string::npos);
    EXPECT_NE(program.Run("parts\n", {disk / "Base"}).output.find("COLUMN"), std::string::npos);
}

TEST(OptionsOfAModel, ThatAreLeftOutAreToldOnceToEachWhoOpensIt) {  // they may want to set them, also after another has saved the model
    HostProgram program, colleague;
    const std::string model = program.home / "VorskGirdexModels/Base", told = "expect \"QZ_PROJECT=/srv/halls\"\n";
    ASSERT_EQ(program.Run("action FileNew\nset NewModelDialog ModelNameTextField Base\npush NewModelDialog NewModelOkButton\n").code, 0);
    writeFile(model + "/options.ini", "QZ_PROJECT=/srv/halls\n");
    for (const std::string& first : {told, std::string()}) {
        const HostProgram::Result_s used = program.Run(first + "action CreateGrid\naction acmd_save_model\n", {model});
        EXPECT_EQ(used.code, 0) << used.output;
    }
    const HostProgram::Result_s other = colleague.Run(told + "parts\n", {model});
    EXPECT_EQ(other.code, 0) << other.output;
}
