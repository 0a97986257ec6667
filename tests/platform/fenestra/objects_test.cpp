/*
 * Checks the tree of objects behind dialogs and frames: finding them by class, name and place,
 * reading and changing their attributes, and filling the tree from description files. Objects are
 * handled as int numbers, with 0 for nothing found or created. A displayed dialog is a separate
 * object from its definition yet follows changes made there, so the first test keeps the numbers
 * of both.
 */
#include "fenestra/objects.h"

#include "fenestra/dialogs.h"
#include "fenestra/frames.h"
#include "fenestra/services.h"
#include "kit.h"
#include "support/folders.h"
#include "ulmen/display.h"

namespace {

std::string NameOf(int object) {
    std::string name;
    dao_getobjectname(object, &name);
    return name;
}

}  // namespace

TEST_F(Kit, ObjectsAreFoundNearestAndDisplayedFirst) {
    Describe(R"(dialog test_find { row { text deep { optionbutton x }; text x }; table rows { column x } })");
    // Looked up before the dialog is displayed, since afterwards a search for test_find can answer
    // the displayed one, as the check below with 0 as last argument shows.
    const int definition = dao_findobject(1, "dialog", "test_find", 3);
    ASSERT_GT(definition, 0);
    ASSERT_EQ(dad_displaydialog("Find", "test_find", nullptr), 0);
    const int frame = dao_findobject(1, "frame", "Find", 3), dialog = dao_findobject(frame, "dialog", "Find", 0);
    EXPECT_NE(dialog, definition);
    EXPECT_EQ(dao_findobject(1, "dialog", "test_find", 0), dialog) << "displayed things come before definitions";
    EXPECT_EQ(dao_findobject(1, nullptr, "Find", 2), frame);

    std::string cls;
    // Three objects are called x. The option button lies three levels below the dialog, the text
    // and the column two, and the text comes first of those.
    dao_getobjecttype(dao_findobject(dialog, nullptr, "x", 2), &cls);
    EXPECT_EQ(cls, "text") << "nearest first";
    EXPECT_EQ(dao_findobject(dialog, "column", nullptr, 0), dao_findobject(dialog, "column", "x", 2))
        << "no direct child of the class: at any depth";
    const int first = dao_findobject(dao_findobject(dialog, "row", nullptr, 0), "text", nullptr, 0);
    // With parent 0 the last argument is the object to continue from: after deep comes x, and
    // after x the search gives 0.
    EXPECT_EQ(NameOf(first) + NameOf(dao_findobject(0, "text", nullptr, first)), "deepx");
    EXPECT_EQ(dao_findobject(0, "text", nullptr, dao_findobject(0, "text", nullptr, first)), 0);

    // A change to the definition also reaches the dialog on screen, a change there stays there.
    const int box = dao_createobject(definition, "checkbutton", "late", 4, {{"LABEL", "Late"}});
    EXPECT_EQ(dad_existfield("late"), 1);
    dao_setattributes(box, {{"LABEL", "Later"}});
    // The closing quote matters: without it "Late" would also be found inside "Later".
    EXPECT_EQ(fenestra::drive::Dump("Find").find("Late\""), std::string::npos);
    EXPECT_NE(fenestra::drive::Dump("Find").find("\"Later\""), std::string::npos);
    dad_labeltext("late", "Only here");
    std::string label;
    EXPECT_EQ(dao_getattributes(box, {{"LABEL", &label}}), 0);
    EXPECT_EQ(label, "Later");
    EXPECT_EQ(dao_deleteobject(box), 0);
    EXPECT_EQ(dad_existfield("late"), 0);
}

TEST_F(Kit, AttributesConvertListAndRefuse) {
    const int object = dao_createobject(1, "action", "TestAttributes", 4, {{"COUNT", 12}, {"NAME", "3 beams"}, {"SWITCH", "TRUE"}});
    ASSERT_GT(object, 0);
    EXPECT_EQ(dao_createobject(1, "action", "TestAttributes", 4, {}), 0) << "an action of that name exists";
    int number = 0, on = 0;
    std::string text, missing = "as it was";
    // Values are converted to the type of the target: 12 becomes "12", "3 beams" gives its leading
    // 3, and TRUE gives 1.
    EXPECT_EQ(dao_getattributes(object, {{"COUNT", &text}, {"NAME", &number}, {"SWITCH", &on}}), 0);
    EXPECT_EQ(text + '/' + std::to_string(number) + '/' + std::to_string(on), "12/3/1");
    // One missing attribute refuses the call, but what exists is still delivered: number goes from
    // 3 to 12, while missing keeps its text.
    EXPECT_EQ(dao_getattributes(object, {{"COUNT", &number}, {"NOTHING", &missing}}), FNK_ERROR_REFUSED);
    EXPECT_EQ(std::to_string(number) + missing, "12as it was");

    dao_addattribute(object, "ITEMS", "a");
    dao_addattribute(object, "ITEMS", "b");
    // The third member picks an entry of the list, counted from 0, so 1 is "b" and 2 is past the
    // end.
    EXPECT_EQ(dao_getattributes(object, {{"ITEMS", &text, 1}}), 0);
    EXPECT_EQ(text, "b");
    EXPECT_EQ(dao_getattributes(object, {{"ITEMS", &text, 2}}), FNK_ERROR_REFUSED);

    da_handler_t function = nullptr;
    dao_setattributes(object, {{"CALLBACK", "noteParameter"}});
    EXPECT_EQ(dao_getattributes(object, {{"PCALLBACK", &function}}), 0) << "the function behind a name";
    EXPECT_EQ(function, da_findcallback("noteParameter"));
    EXPECT_EQ(dao_setobjectparent(object, object, 0), FNK_ERROR_REFUSED);
    EXPECT_EQ(dao_deleteobject(object), 0);
    EXPECT_EQ(dao_deleteobject(object), FNK_ERROR_REFUSED);
}

TEST_F(Kit, DescriptionsCountAsAWhole) {
    const TemporaryFolder folder;
    static std::string messages;
    static int checked;
    messages.clear();
    checked = 0;
    kitSetDisplayHandler([](const char* text) {
        messages += text;
        return 1;
    });
    const auto read = [&](const std::string& text, int (*check)(int, const char*) = nullptr) {
        writeFile(folder / "x.ail", text);
        return das_readail((folder / "x.ail").c_str(), check) == 0;
    };
    // A string with a single text serves as its own name. The file holds the line break and the
    // inner quotes as backslash escapes, which the reader resolves.
    EXPECT_TRUE(read("# texts\nstring test_greeting \"Hello\\n\\\"you\\\"\" ; string \"test both\"\n"));
    EXPECT_STREQ(das_getstring("test_greeting"), "Hello\n\"you\"");
    EXPECT_STREQ(das_getstring("test both"), "test both");
    const char* const unknown = "test_unknown";
    // EXPECT_EQ compares two char pointers by address, not by their characters.
    EXPECT_EQ(das_getstring(unknown), unknown) << "the very pointer that was given";

    // The check function is called for a name that already exists; its 1 keeps the old text while
    // the read still succeeds.
    EXPECT_TRUE(read("string test_greeting \"Bye\"", [](int, const char*) {
        ++checked;
        return 1;
    }));
    EXPECT_STREQ(das_getstring("test_greeting"), "Hello\n\"you\"") << "the old one stays";
    EXPECT_TRUE(read("string test_greeting \"Bye\""));
    EXPECT_STREQ(das_getstring("test_greeting"), "Bye");
    EXPECT_EQ(checked, 1);

    struct Case {
        const char *text, *message;
    };
    for (const auto& [text, message] :
         {Case{"string test_greeting \"Third\"\ndialog x {\n", "x.ail:3: '}' is missing"}, Case{"}", "x.ail:1: '}' without '{'"},
          Case{"dialog x { text a TYPE }", "x.ail:1: TYPE has no value"}, Case{"string a \"b", "x.ail:1: a text has no closing quote"},
          Case{"text a \"b\" c", "x.ail:1: 'c' belongs to no attribute"}}) {
        messages.clear();
        EXPECT_FALSE(read(text)) << text;
        EXPECT_NE(messages.find(message), std::string::npos) << messages;
    }
    EXPECT_STREQ(das_getstring("test_greeting"), "Bye") << "what was read before an error stays out";
    // An unknown class is reported but does not make the read fail.
    messages.clear();
    EXPECT_TRUE(read("dialog test_classes { buton a }"));
    EXPECT_NE(messages.find("x.ail:1: unknown class buton"), std::string::npos);
    kitSetDisplayHandler(nullptr);
}
