/*
 * Google Test cases that send steel parts out as XML and read them back. Each test constructs a
 * System first and then works in models named through NewModel. In the round trips a source model
 * is built, written by exportAll or qz_xml_export_model, and its file is imported into a new
 * model, where part shapes, bounding boxes or volumes are compared with the source. Other cases
 * import hand-written or damaged text, or look into the written file with tinyxml2. The file has
 * to be written before the next NewModel call, because the import must start from a model without
 * the source parts.
 */
#include "exchange/xml/xml_transfer.h"

#include <tinyxml2.h>

#include "exchange/exchange_run.h"

namespace {

constexpr int exporting = 1000007, importing = 1000008;

// Adds six parts that are not plain straight beams: two polybeams, three plates and one curved
// beam. EveryKindOfPartComesBack counts on this number, and each group has its own range of y or x
// so that the parts stay apart.
void makeOtherKinds() {
    for (const int turn : {0, 1}) {
        db_part_s bent = part("UPN200");
        bent.place = {1, turn, 2, 20, 0, 15, {30, 0, 0}, {-200, 0, 0}};
        // The two polybeams start at y = 9000 and y = 12000. Each runs 2500 in y, so the step of
        // 3000 keeps them from overlapping, and turn is the only placement value that differs.
        const double y = 9000 + turn * 3000;
        const int id = models().CreatePolybeam(bent, {{0, y, 0}, {2000, y + 500, 0}, {2500, y + 2500, 0}});
        // Index 1 is the middle one of three points, the only real corner a polybeam of two legs
        // has.
        models().SetCornerChamfer(id, 1, {{}, 2, 0, 300, 0});
    }
    for (const int depth : {0, 1, 2}) {
        db_part_s plate = part("PL10");
        plate.place.depth = depth;
        plate.place.depthOffset = 3;
        // Plates 400 long stand 1000 apart, at x = 6000, 7000 and 8000. Each rises 100 over its
        // 400, so its plane is not parallel to any global plane and mistakes in the axes show.
        const double x = 6000 + depth * 1000;
        const int id = models().CreatePlate(plate, {{x, 0, 0}, {x + 400, 0, 100}, {x + 400, 300, 100}, {x, 300, 0}});
        models().SetCornerChamfer(id, 1, {{}, 1, 0, 60, 30});
        // Three points span the cutting plane, here y = 250, which crosses the plate 50 short of
        // its edge at y = 300.
        const Vector_c cut[] = {{x + 200, 250, 0}, {x + 200, 250, 100}, {x + 300, 250, 0}};
        EXPECT_TRUE(models().CreateLineCut(id, cut));
    }
    db_part_s arc = part("IPE200");
    arc.place = {1, 0, 0, 10, 0, 5, {100, 0, 0}, {-300, 0, 0}};
    // The middle point lies 900 off the chord and 100 above it, so the plane of the arc is tilted
    // as well.
    const int id = models().CreateCurvedBeam(arc, {0, 18000, 0}, {2000, 18900, 100}, {4000, 18000, 0});
    // An upright plane that is slightly skewed: x is 3400 at y = 17000 and 3500 at y = 18000. It
    // crosses the beam short of its end at x = 4000.
    const Vector_c fitting[] = {{3400, 17000, 0}, {3500, 18000, 0}, {3400, 17000, 1000}};
    EXPECT_TRUE(models().CreateFitting(id, fitting));
}

}  // namespace

TEST(Xml, EveryKindOfPartComesBack) {
    System system;
    // The import below is given no unit, so for each setting it has to find the unit in the file
    // itself.
    for (const char* units : {"0", "1", "2", "3"}) {
        system.NewModel(std::string("from") + units);
        makeBeams();
        db_part_s raised = part("RHS120*80*5");  // at one end only, so that it slopes
        raised.place.depth = 2;
        raised.place.depthOffset = 20;
        raised.place.d2[2] = 300;
        models().CreateBeam(raised, {100, 5000, 50}, {3100, 5700, 1250});
        // Runs before makeOtherKinds so that only the straight beams get this end plane, which
        // leans 60 in x over 900 in z. The other kinds bring cuts of their own.
        for (const int beam : productmodel::Structural().ObjectIds(DB_PART)) {
            const Vector_c slanting[] = {{2800, 0, 0}, {2800, 900, 0}, {2860, 0, 900}};
            ASSERT_TRUE(models().CreateFitting(beam, slanting));
        }
        makeOtherKinds();
        models().CommitChanges();
        Arc_s arc, arcBefore;
        const std::vector<std::string> before = shapes(arcBefore);
        // Six shapes come from makeOtherKinds and one is the raised beam, which leaves three for
        // makeBeams. A part added to either helper changes this number.
        ASSERT_EQ(before.size(), 10u);
        const std::string file = exportAll(exporting, "file", {{"type", "7"}, {"xml_units", units}});
        for (const int turned : {0, 1}) {
            system.NewModel(std::string("to") + units + std::to_string(turned));
            import(importing, "file", file, {{ "type", "5" }});
            // The strings must match exactly and in order. The same call fills arc, so it has to
            // come before the two checks below, which allow a total of 6 for both box corners and
            // 1 % for the volume.
            EXPECT_EQ(shapes(arc), before) << units << "\n" << file.substr(0, 3000);
            EXPECT_LT(geometry::Distance(arc.box.min, arcBefore.box.min) + geometry::Distance(arc.box.max, arcBefore.box.max), 6);
            EXPECT_NEAR(arc.volume, arcBefore.volume, 0.01 * arcBefore.volume);
        }
    }
}

TEST(Xml, ReadsWhatOthersWrite) {
    System system;
    system.NewModel();
    // Metres, padded material text, an escaped ampersand, vectors with missing coordinates and a
    // cut plane whose axes have no length. The second part has neither Id nor Name.
    const std::string text = R"(<?xml version="1.0" encoding="UTF-8"?>
<BramixModel><Structure LinearUnit="METER">
 <Part Id="ID5B9C0F33-0000-4A5C-8D1E-2F6A7B8C9D01" PartNumberSerie="7" PartNumberPrefix="K"><Material>
    S355JR </Material><Name>Träger &amp; Co</Name>
  <Location><Origin><Vector3D X="1" Y="2" Z="3"/></Origin><XAxis><Vector3D X="1" Y="0" Z="0"/></XAxis>
   <YAxis><Vector3D X="0" Y="0" Z="1"/></YAxis></Location>
  <CutPlane><Location><Origin><Vector3D/></Origin><XAxis><Vector3D X="0"/></XAxis><YAxis><Vector3D/></YAxis></Location></CutPlane>
  <Beam Length="2.5" SectionYReference="TOP" SectionYOffset="0.02"><SectionName>HEA200</SectionName></Beam></Part>
 <Part><Material>S235JR</Material>
  <Location><Origin><Vector3D/></Origin><XAxis><Vector3D X="1"/></XAxis><YAxis><Vector3D Y="1"/></YAxis></Location>
  <ContourPlate Thickness="0.01" PlateZReference="BACK" PlateZOffset="0.005"><Polygon>
   <Vertex><Vector3D/></Vertex><Vertex><Vector3D X="0.2"/></Vertex>
   <Vertex ChamferType="BEVEL" ChamferDim1="0.05" ChamferDim2="0.05"><Vector3D X="0.2" Y="0.1"/></Vertex>
   <Vertex><Vector3D Y="0.1"/></Vertex></Polygon></ContourPlate></Part>
</Structure></BramixModel>)";
    import(importing, "file", text, {{"type", "5"}, { "origin_x", "1000" }});
    Arc_s unused;
    // Metres become millimetres and origin_x is added: the beam starts at x = 1 * 1000 + 1000 =
    // 2000 and ends 2500 further on, at 4500, so the cut plane without directions takes nothing
    // off. Its top is at 3000 + 20 = 3020 and its bottom 190 lower, the height of an HEA200. The
    // plate, 10 thick with an offset of 5 at its back, reaches from -5 to 5.
    const std::vector<std::string> expected{"(2000.0 1900.0 2830.0) (4500.0 2100.0 3020.0) (0.0 0.0 100.0)",
                                            "(1000.0 0.0 -5.0) (1200.0 100.0 5.0) (0.0 0.0 0.0)"};
    std::vector<std::string> made = shapes(unused);
    // Drops what precedes the first parenthesis, so that only the coordinates are compared.
    for (std::string& shape : made) shape = shape.substr(shape.find('('));
    EXPECT_EQ(made, expected);

    import(importing, "file", text, {{ "type", "5" }});  // again: new parts, the first ones keep their identities
    std::vector<std::string> names, guids;
    for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
        db_part_s part;
        models().ReadObjectRecord(id, DB_PART, part);
        names.push_back(part.name + "|" + part.material + "|" + part.partNumber.prefix + std::to_string(part.partNumber.start));
        guids.push_back(models().GetGuidText(id));
    }
    // Two parts from each of the two imports. Index 0 is the beam of the first import and index 2
    // the same beam read again, so the checks below rely on ids being listed in order of creation.
    ASSERT_EQ(names.size(), 4u);
    EXPECT_EQ(names[0], "Träger & Co|S355JR|K7");
    // The identity is looked for inside the text and in upper case, so neither a prefix nor the
    // case of the letters matters.
    EXPECT_NE(tools::AsciiUpper(guids[0]).find("5B9C0F33-0000-4A5C-8D1E-2F6A7B8C9D01"), std::string::npos) << guids[0];
    EXPECT_NE(guids[2], guids[0]);
}

TEST(Xml, ABrokenFileChangesNothing) {
    System system;
    system.NewModel("from");
    makeBeams();
    const std::string whole = exportAll(exporting, "file", {{"type", "7"}});
    system.NewModel("to");
    // Taking the log first drops earlier messages, so the error that is found belongs to this
    // import. One target model serves all the calls because each must leave it without parts.
    const auto expectRefused = [&](const std::string& text, const std::string& what) {
        system.TakeLog();
        import(importing, "file", text, {{ "type", "5" }});
        EXPECT_NE(system.TakeLog().find("Error: "), std::string::npos) << what;
        EXPECT_TRUE(productmodel::Structural().ObjectIds(DB_PART).empty()) << what;
    };
    // Cuts at steps of 5 %, from an empty text at i = 0 to 95 % of the file at i = 19.
    for (size_t i = 0; i < 20; ++i) expectRefused(whole.substr(0, whole.size() * i / 20), "cut off " + std::to_string(i));
    const size_t last = whole.rfind("Length=\"") + 8;  // the others are sound
    // Only the last length is spoiled, so an import that created parts while reading would leave
    // the earlier ones behind. "3,5" must not pass as 3 by stopping at the comma.
    for (const char* number : {"nan", "1e300", "3,5", ""}) {
        std::string text = whole;
        expectRefused(text.replace(last, text.find('"', last) - last, number), number);
    }
}

TEST(Xml, ViewersGetShapesColoursAndCutParts) {
    System system;
    system.NewModel();
    db_part_s beam = part("HEA200"), plate = part("PL10");
    models().CreateBeam(beam, {0, 0, 0}, {2000, 0, 0});
    models().CreateBeam(beam, {0, 500, 0}, {2000, 500, 0});
    const int base = models().CreatePlate(plate, {{0, 2000, 0}, {400, 2000, 0}, {400, 2300, 0}, {0, 2300, 0}});
    const int hole = models().CreatePlate(plate, {{100, 2100, 0}, {200, 2100, 0}, {200, 2200, 0}, {100, 2200, 0}});
    models().CutPartWithPart(base, hole);
    // The hole stays in the base plate as a cut although the part that made it is gone, so three
    // parts remain of the four created.
    models().DeleteObject(hole);
    models().CommitChanges();
    ASSERT_TRUE(qz_xml_export_model(path("view.xml"), "Frame", "", false));
    tinyxml2::XMLDocument document;
    ASSERT_EQ(document.LoadFile(path("view.xml").c_str()), tinyxml2::XML_SUCCESS);
    const tinyxml2::XMLElement *root = document.RootElement(), *structure = root->FirstChildElement("Structure");
    // Counts direct children only, so the Part nested in a BooleanPart is not taken for a part of
    // the structure.
    const auto count = [](const tinyxml2::XMLElement* parent, const char* name) {
        int found = 0;
        for (auto* e = parent->FirstChildElement(name); e; e = e->NextSiblingElement(name)) ++found;
        return found;
    };
    EXPECT_EQ(count(root->FirstChildElement("Profiles"), "Profile"), 1) << "each profile once, plates have none";
    EXPECT_EQ(count(structure, "Part"), 3);
    const auto* max = structure->FirstChildElement("Extrema")->FirstChildElement("MaxPoint")->FirstChildElement();
    // Each coordinate may come from another part: x from the beam ends, y from the far edge of the
    // plate, and z from half the 200 wide flange of the HEA200.
    EXPECT_EQ(std::string(max->Attribute("X")) + " " + max->Attribute("Y") + " " + max->Attribute("Z"), "2000.0000 2300.0000 100.0000");
    EXPECT_STREQ(structure->FirstChildElement("Part")->Attribute("Class"), "3");
    // Relies on parts being written in order of creation, with the plate after both beams.
    const auto* cut = structure->LastChildElement("Part")->FirstChildElement("BooleanPart");
    ASSERT_TRUE(cut);
    EXPECT_STREQ(cut->Attribute("BooleanOperation"), "SUBTRACT");
    EXPECT_FALSE(cut->FirstChildElement("Part")->Attribute("PartNumber"));

    const std::string file = tools::LoadFile(path("view.xml")).value();
    system.NewModel("back");
    system.TakeLog();
    import(importing, "file", file, {{ "type", "5" }});
    EXPECT_NE(system.TakeLog().find("Parts that had some of it: 1"), std::string::npos) << "the hole";
}

TEST(Xml, TreatmentsLieOnTheirFaces) {
    System system;
    system.NewModel("from");
    db_part_s slab = part("200");
    slab.material = "C25/30";
    const int field = models().CreatePlate(slab, {{0, 0, 0}, {4000, 0, 0}, {4000, 3000, 0}, {0, 3000, 0}}, model::PLATE_SLAB);
    db_surface_s polygon, below, all;
    // All three are 20 thick: one covers a triangle given by points, one the face "a", and one,
    // with kind 1, every face of the slab.
    for (db_surface_s* one : {&polygon, &below, &all}) {
        one->thickness = 20;
        one->depth = 1;
    }
    below.face = "a";
    all.kind = 1;
    ASSERT_TRUE(models().CreateSurface(polygon, field, {{0, 0, 100}, {0, 3000, 100}, {4000, 3000, 100}}) &&
                models().CreateSurface(below, field, {}) && models().CreateSurface(all, field, {}));
    models().CommitChanges();
    const auto boxes = [](int type) {
        std::vector<std::string> found;
        for (const int id : productmodel::Structural().ObjectIds(type)) {
            geometry::Extrema_c box;
            models().GetExtrema(id, 0, box);
            found.push_back(tools::FormatText("%ld %ld %ld, %ld %ld %ld", std::lround(box.min.x), std::lround(box.min.y),
                                              std::lround(box.min.z), std::lround(box.max.x), std::lround(box.max.y),
                                              std::lround(box.max.z)));
        }
        // Sorting as text makes the result independent of the order of ids, and the expected list
        // has to be in the same text order.
        std::ranges::sort(found);
        return found;
    };
    const std::string file = exportAll(exporting, "file", {{"type", "7"}});
    ASSERT_TRUE(qz_xml_export_model(path("view.xml"), "Frame", "", false));
    const std::string forViewers = tools::LoadFile(path("view.xml")).value();
    // Nine boxes: the slab, one for the triangle, one for the underside and six for the treatment
    // of all faces. Top and bottom appear twice because two treatments lie there, and the triangle
    // has the same box as the full face. The treatments are expected back as parts.
    const std::vector<std::string> expected{"-20 0 -100, 0 3000 100",   "0 -20 -100, 4000 0 100",     "0 0 -100, 4000 3000 100",
                                            "0 0 -120, 4000 3000 -100", "0 0 -120, 4000 3000 -100",   "0 0 100, 4000 3000 120",
                                            "0 0 100, 4000 3000 120",   "0 3000 -100, 4000 3020 100", "4000 0 -100, 4020 3000 100"};
    for (const std::string* text : {&file, &forViewers}) {
        system.NewModel(text == &file ? "to" : "back");
        import(importing, "file", *text, {{ "type", "5" }});
        EXPECT_EQ(boxes(DB_PART), expected);
    }
}

TEST(Xml, ArcsComeBackFromTheFileForViewers) {
    System system;
    for (const int plane : {0, 1}) {
        system.NewModel("from" + std::to_string(plane));
        db_part_s beam = part("IPE200");
        beam.radius = -5000;
        beam.curvePlane = plane;
        // The chord is about 4123 long and the arc of radius 5000 about 4250, some 3 % more. A
        // beam that came back straight would therefore fail the 1 % limit on volume below.
        beam.segments = 20;
        models().CreateBeam(beam, {0, 0, 0}, {4000, 1000, 0});
        models().CommitChanges();
        Arc_s before, after;
        shapes(before);
        ASSERT_TRUE(qz_xml_export_model(path("view.xml"), "Frame", "", false));
        const std::string file = tools::LoadFile(path("view.xml")).value();
        system.NewModel("to" + std::to_string(plane));
        import(importing, "file", file, {{ "type", "5" }});
        shapes(after);
        EXPECT_LT(geometry::Distance(after.box.min, before.box.min) + geometry::Distance(after.box.max, before.box.max), 20) << file;
        EXPECT_NEAR(after.volume, before.volume, 0.01 * before.volume);
    }
}
