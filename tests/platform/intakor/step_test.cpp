/*
 * Writes records with Writer_c, reads them back through File_c and compares values, then feeds the
 * parser hand-written, truncated and deeply nested text. OfType gives the numbers of the records
 * of a type, and Find turns a number into its entity or null. The last test takes a GUID from
 * bytes to text and back.
 */
#include "intakor/step.h"

#include <gtest/gtest.h>

#include "intaka/guid.h"
#include "support/folders.h"

namespace {

// Data goes in unchanged, so callers must end their own records with a semicolon.
const std::string wrap(const std::string& data) {
    return "ISO-10303-21;\nHEADER;\nFILE_DESCRIPTION((''),'2;1');\nFILE_NAME('a','2024-01-01',('x'),(''),'','','');\n"
           "FILE_SCHEMA(('S'));\nENDSEC;\nDATA;\n" +
           data + "ENDSEC;\nEND-ISO-10303-21;\n";
}

}  // namespace

TEST(StepFile, ComesBackAsItWasWritten) {
    const TemporaryFolder folder;
    const std::string path = folder / "frame.stp";
    const std::string text = "Träger 'A'; \\ 梁 🏗\n";
    {
        step::Writer_c writer(path, "STRUCTURAL_FRAME_SCHEMA", {.name = "frame"});
        const int point = writer.Add("CARTESIAN_POINT", {"", std::vector<step::Value_s>{1.0, -0.25, 1e-12}});
        // Add returns the number of the new record, which MakeReference takes to link to it; the
        // beam is the second record, hence 2.
        EXPECT_EQ(writer.Add("BEAM", {text, step::Value_s::MakeReference(point), step::Value_s(), step::Value_s::MakeBool(true), 7,
                                      step::Value_s::MakeTyped("LENGTH", 2500.0), step::Value_s::MakeDerived()}),
                  2);
        EXPECT_TRUE(writer.Close());
        // This temporary is destroyed at the end of the statement without Close, and a writer
        // given up like that must leave no file.
        step::Writer_c(folder / "given_up.stp", "S", {}).Add("X", {});
    }
    EXPECT_FALSE(std::filesystem::exists(folder / "given_up.stp"));

    const auto file = step::File_c::Read(path);
    ASSERT_TRUE(file);
    EXPECT_EQ(file->GetHeader().schemas, std::vector<std::string>{"STRUCTURAL_FRAME_SCHEMA"});
    ASSERT_EQ(file->OfType("BEAM").size(), 1u);
    const step::Entity_s& beam = *file->Find(file->OfType("BEAM")[0]);
    EXPECT_EQ(beam[0].Text(), text);
    EXPECT_TRUE(beam[2].IsNull());
    EXPECT_EQ(beam[3].Enum(), "T");
    EXPECT_EQ(beam[4].Int(), 7);
    EXPECT_EQ(beam[5].Typed(), "LENGTH");
    EXPECT_EQ(beam[5].Real(), 2500);
    EXPECT_TRUE(beam[6].IsNull());
    EXPECT_TRUE(beam[99].IsNull()) << "a schema may have grown";
    const step::Entity_s& point = *file->Find(beam[1].Reference());
    EXPECT_EQ(point[1].List()[1].Real(), -0.25);
    EXPECT_EQ(point[1].List()[2].Real(), 1e-12);
}

TEST(StepFile, ReadsWhatOthersWrite) {
    const auto file =
        step::File_c::Parse(wrap("#10 = A ( 1. , +2, 'x''y' ) ; /* ; */\n"
                                 "#11=(B(.F.)C('q;',(1,2)));\n"
                                 "#12=A('\\X\\E4\\S\\d\\X2\\D83CDFD7\\X0\\');\n#13=A(('broken');\n"));
    ASSERT_TRUE(file);
    // Number 13 counts here although Find gives null for it below, so code that walks OfType has
    // to check what Find returns.
    EXPECT_EQ(file->OfType("A").size(), 3u);
    EXPECT_EQ((*file->Find(10))[1].Int(), 2);
    EXPECT_EQ((*file->Find(10))[2].Text(), "x'y");
    ASSERT_EQ(file->OfType("C").size(), 1u) << "a complex entity is found by each of its types";
    EXPECT_EQ((*file->Find(11))[1].Typed(), "C");
    EXPECT_EQ((*file->Find(12))[0].Text(), "ää🏗");
    EXPECT_EQ(file->Find(13), nullptr) << "one bad entity costs only itself";
    EXPECT_EQ(file->Find(14), nullptr);
}

TEST(StepFile, RefusesWhatIsCutOff) {
    const std::string whole = wrap("#1=A('text',(1,(2,3)),#2);\n#2=B($);\n");
    // The longest piece tried ends in "END-ISO-10303-2"; text that lacks just the last semicolon
    // and newline is not tested.
    for (size_t length = 0; length + 2 < whole.size(); ++length) {
        std::string error;
        EXPECT_FALSE(step::File_c::Parse(whole.substr(0, length), &error)) << length;
        EXPECT_FALSE(error.empty());
    }
    // Unlimited recursion per bracket could exhaust the stack here. The file itself must still be
    // read, without record 1.
    const auto deep = step::File_c::Parse(wrap("#1=A(" + std::string(100000, '(') + std::string(100000, ')') + ");\n"));
    ASSERT_TRUE(deep);
    EXPECT_EQ(deep->Find(1), nullptr) << "lists nest without end only in bad files";
}

TEST(ExternalGuid, IsWrittenAs22Characters) {
    const uint8_t bytes[16] = {0xd3, 0xa1, 0x20, 0x37, 0x9f, 0x4e, 0x11, 0xd5, 0xac, 0x1c, 0x00, 0x50, 0xda, 0xff, 0x00, 0x3f};
    const auto guid = Intaka::ExternalGUID::fromByteStream(bytes, 16);
    const std::string text = guid.getIFCGlobalID();
    EXPECT_EQ(text.size(), 22u);
    // 22 characters of 6 bits hold 132 bits for a GUID of 128, so the first carries only two.
    // Digit 19 is J, as A follows 9 and stands for 10.
    EXPECT_EQ(text.substr(0, 2), "3J") << "0xd3 is 3 * 64 + 19";
    ASSERT_TRUE(Intaka::ExternalGUID::fromIFCGlobalID(text));
    EXPECT_EQ(*Intaka::ExternalGUID::fromIFCGlobalID(text), guid);
    EXPECT_EQ(Intaka::ExternalGUID::fromByteStream(bytes, 15).getIFCGlobalID(), "");
    EXPECT_FALSE(Intaka::ExternalGUID::fromIFCGlobalID("3JeI0tdqr1rQmS05CCxW0*"));
    EXPECT_FALSE(Intaka::ExternalGUID::fromIFCGlobalID("zJeI0tdqr1rQmS05CCxW00")) << "the first two hold only 8 bits";
}
