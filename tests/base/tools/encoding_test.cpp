/*
 * Covers the conversions between program text and the outside: code pages, numbers, XML and shared
 * libraries. Source literals are UTF-8, so lengths in bytes and in characters differ, and the
 * buffer sizes in the tests sit exactly on the limit. Several tests change state that belongs to
 * the thread or the process, such as the locale or the loaded libraries, and put it back before
 * they end.
 */
#include <gtest/gtest.h>

#include <sstream>
#include <stdexcept>

#include "base/tools/code_page.h"
#include "base/tools/dll_loader.h"
#include "base/tools/number_text.h"
#include "base/tools/xml_helpers.h"
#include "os/text.h"
#include "support/comma_locale.h"

TEST(CodePages, ConvertIntoBuffersThatAreLargeEnough) {
    // Three characters and the terminator fit exactly. One more letter must fail instead of being
    // cut off.
    char16_t wide[4];
    EXPECT_TRUE(cpAnsiToWide("aé€", wide, 4));
    EXPECT_EQ(std::u16string(wide), u"aé€");
    EXPECT_FALSE(cpAnsiToWide("aé€x", wide, 4));
    EXPECT_EQ(cpAnsiToWideLength("aé€"), 4);
    // In UTF-8 the text takes 1 + 2 + 3 bytes, and the terminator makes 7, so a size of 6 has to
    // be refused.
    char narrow[7];
    EXPECT_TRUE(tool_wide_to_ansi(u"aé€", narrow, 7));
    EXPECT_STREQ(narrow, "aé€");
    EXPECT_FALSE(tool_wide_to_ansi(u"aé€", narrow, 6));
    // The literal is split because e is a hexadecimal digit and would otherwise be read as part of
    // the escape \xDF.
    EXPECT_EQ(StdStringAnsiToUtf8("Gr\xF6\xDF"
                                  "e"),
              "Größe")
        << "bytes of an old file";
    // The byte 0xFF cannot occur in UTF-8.
    EXPECT_THROW(StdWStringFromUtf8("\xFF"), std::range_error);
}

TEST(CodePages, FollowTheLanguageOfTheUser) {
    // Locale, code page, language code and export name. 1045 has code page 1250 but still exports
    // as ansi_1252. 1053 has no entry of its own: the call returns false and leaves the name as it
    // was.
    const std::tuple<int, int, const char*, const char*> languages[] = {
        {1041, 932, "jpn", "dos932"},     {1028, 950, "cht", "big5"},        {2052, 936, "chs", "gb2312"},
        {1045, 1250, "plk", "ansi_1252"}, {1031, 1252, "deu", "ansi_1252"},  {1046, 1252, "ptb", "ansi_1252"},
        {2070, 1252, "ptg", "ansi_1252"}, {1053, 1252, "none", "unchanged"},
    };
    // The locale belongs to the thread, so it is put back below for the tests that follow.
    const int before = os::GetThreadLocale();
    for (const auto& [locale, codePage, code, exportName] : languages) {
        os::SetThreadLocale(locale);
        DString_c name("unchanged");
        EXPECT_EQ(cpGetExportCodePageName(name), std::string(code) != "none");
        EXPECT_EQ(name, exportName);
        EXPECT_EQ(cpExportCodePageNumber(), codePage);
        EXPECT_STREQ(cpThreadLanguageCode(), code);
    }
    os::SetThreadLocale(before);
    EXPECT_EQ(cpMakeFileName("a:b*c"), "a_b_c");
    EXPECT_TRUE(cpIsValidFileName("a_b_c") && !cpIsValidFileName("a:b*c"));
}

TEST(NumberTexts, HaveNoGroupsAndAPoint) {
    // The decimal comma holds while this object lives. Without such a locale the checks would pass
    // without proving anything.
    const CommaLocale comma;
    if (!comma) GTEST_SKIP() << "no locale with a decimal comma can be made here";
    EXPECT_EQ(tools::IntToString(-1234567), "-1234567");
    EXPECT_EQ(tools::DoubleToString(1234.5), "1234.5");
    std::ostringstream stream;
    // The locale takes over the facet, so it is not deleted here.
    stream.imbue(std::locale(stream.getloc(), new tools::NumberToStringBehavior));
    stream << 1234567 << ' ' << 0.5;
    EXPECT_EQ(stream.str(), "1234567 0.5");
}

TEST(Xml, PrintsOneItemALine) {
    tinyxml2::XMLDocument document;
    ASSERT_EQ(document.Parse("<?xml version=\"1.0\"?><a n=\"x&lt;b&amp;&quot;c&quot;\"><b>1&gt;0</b><!--note--><c/><![CDATA[<&>]]></a>"),
              0);
    const std::string expected =
        "<?xml version=\"1.0\"?>\r\n<a "
        "n=\"x&lt;b&amp;&quot;c&quot;\">\r\n<b>\r\n1&gt;0\r\n</b>\r\n<!--note-->\r\n<c/>\r\n<![CDATA[<&>]]>\r\n</a>\r\n";
    std::ostringstream stream, compact;
    {
        // Both printers end with this block, before their streams are read.
        tinyxml2::tools::XMLPrinter printer(stream), small(compact, true);
        document.Accept(&printer);
        document.Accept(&small);
    }
    EXPECT_EQ(stream.str(), expected);
    // The compact form differs from the long one just by the missing line ends, so its expected
    // text is derived from it.
    std::string oneLine = expected;
    StdStringReplaceAll(oneLine, "\r\n", "");
    EXPECT_EQ(compact.str(), oneLine);

    tinyxml2::XMLElement* const root = document.RootElement();
    XmlSetAttributeString(root, "n", "é");
    // The attribute m does not exist and yields the default, hence the dash.
    EXPECT_EQ(XmlGetAttributeString(root, "n", "-") + XmlGetAttributeString(root, "m", "-"), "é-");
    EXPECT_EQ(XmlGetText(root), "") << "an element comes first";
    EXPECT_EQ(XmlGetText(root->FirstChildElement("b")), "1>0");
    EXPECT_TRUE(XmlAppendText(&document, root->FirstChildElement("c"), "t"));
    EXPECT_EQ(XmlGetText(root->FirstChildElement("c")), "t");
}

TEST(LibraryLoader, CountsLoads) {
    dllLoader_ci loader;
    EXPECT_FALSE(loader.Load("no_such_library.dll", false));
    EXPECT_FALSE(loader.Free("no_such_library.dll"));
    // Finds nothing although the library may already be in the process: what counts is a load
    // through this loader.
    EXPECT_EQ(loader.GetProcAddress("libm.so.6", "cos"), nullptr);
    // Two loads need two calls of Free. The third call finds nothing left and returns false.
    ASSERT_TRUE(loader.Load("libm.so.6", false) && loader.Load("libm.so.6", false));
    EXPECT_TRUE(loader.Free("libm.so.6"));
    EXPECT_NE(loader.GetProcAddress("libm.so.6", "cos"), nullptr) << "one load is left";
    EXPECT_TRUE(loader.Free("libm.so.6"));
    EXPECT_FALSE(loader.Free("libm.so.6"));
    // These functions share one loader. Its Free reports success, yet the function can still be
    // found until the loader is destroyed.
    EXPECT_TRUE(dllLoaderLoad("libm.so.6") && dllLoaderFree("libm.so.6"));
    EXPECT_NE(dllLoaderGetProcAddress("libm.so.6", "cos"), nullptr) << "kept until the loader ends";
    dllLoaderDestroy();
    EXPECT_EQ(dllLoaderGetProcAddress("libm.so.6", "cos"), nullptr);
}
