/*
 * Sends parts through the SDNF export and import and checks that position, size, volume and
 * attributes survive, then reads hand-written files as other programs produce them. A round trip
 * builds a model, notes its shapes or boxes, exports to a string, starts a new model and imports
 * there. The parameter sdnf_version_number is "1" for version 3 of the format and "0" for version
 * 2. Options set for one export are global and are switched off again afterwards, and the import's
 * log is read from in.log in the current model's folder.
 */
#include <set>

#include "base/options/opt_options.h"
#include "exchange/exchange_run.h"

namespace {

// These two fix the macro number and the parameter name. The :: is needed because inside this
// namespace they hide the shared helpers of the same name.
std::string exportAll(const Parameters_t& parameters) { return ::exportAll(1000007, "file", parameters); }
void import(const std::string& text, const Parameters_t& parameters) { ::import(1000008, "file", text, parameters); }

void makeEveryKind() {
    makeBeams();
    db_part_s arc = part("IPE200");
    // The middle point lies 100 higher than the ends, so the arc's plane is tilted and not
    // parallel to any plane of the axes.
    models().CreateCurvedBeam(arc, {0, 8000, 0}, {2000, 8900, 100}, {4000, 8000, 0});
    for (const int depth : {0, 1, 2}) {
        db_part_s plate = part("PL10");
        plate.place.depth = depth;
        plate.place.depthOffset = 3;
        const double x = 6000 + depth * 1000;
        const int id = models().CreatePlate(plate, {{x, 0, 0}, {x + 400, 0, 0}, {x + 400, 300, 0}, {x, 300, 0}});
        // The plate of depth 0 keeps its sharp corner; the other two get a round one of 60.
        models().SetCornerChamfer(id, 1, {{}, depth ? 2 : 0, 0, 60, 0});
        db_part_s hole = part("PL50");
        // The cutter reaches to y = 400 while the plate ends at 300, so it leaves a notch that is
        // open at the edge and not a closed hole.
        const int cutter = models().CreatePlate(hole, {{x + 100, 100, 0}, {x + 200, 100, 0}, {x + 200, 400, 0}, {x + 100, 400, 0}});
        models().CutPartWithPart(id, cutter);
        models().DeleteObject(cutter);
    }
    db_part_s disc = part("PL20");
    const int id = models().CreatePlate(disc, {{6000, 2000, 500}, {6200, 2000, 500}, {6200, 2000, 700}, {6000, 2000, 700}});
    // Four roundings of 100 on a square of 200 meet in the middle of its sides and make it a full
    // circle.
    for (const int corner : {0, 1, 2, 3}) models().SetCornerChamfer(id, corner, {{}, 2, 0, 100, 0});
    models().CommitChanges();
}

}  // namespace

TEST(Sdnf, EveryKindOfPartComesBack) {
    System system;
    for (const char* offsets : {"0", "1"}) {
        system.NewModel(std::string("from") + offsets);
        makeEveryKind();
        db_part_s sheet = part("PL10");
        const int id = models().CreatePlate(sheet, {{0, 20000, 0}, {900, 20000, 0}, {900, 20600, 0}, {0, 20600, 0}});
        // A round bar, a tube and a flat give three kinds of opening in the sheet. The bars run
        // from -80 to 80 and pass right through it.
        for (const auto& [profile, x] : {std::pair("D60", 200), {"PD80*5", 400}, {"PL20*60", 600}}) {
            db_part_s bar = part(profile);
            const int drill = models().CreateBeam(bar, {double(x), 20300, -80}, {double(x), 20300, 80});
            models().CutPartWithPart(id, drill);
            models().DeleteObject(drill);
        }
        Arc_s arc, arcBefore;
        const std::vector<std::string> before = shapes(arcBefore);
        // Four beams, three plates, the disc and the sheet. The arc is not among these texts; it
        // is returned in arcBefore and compared with tolerances below.
        ASSERT_EQ(before.size(), 9u);
        const std::string file =
            exportAll({{"type", "4"}, {"sdnf_version_number", "1"}, {"consider_offsets", offsets}, {"include_cuts", "1"}});
        system.NewModel(std::string("to") + offsets);
        import(file, {{"type", "0"}, {"sdnf_version_number", "1"}, { "consider_offsets", offsets }});
        EXPECT_EQ(shapes(arc), before) << offsets << tools::LoadFile(path("in.log")).value_or("");
        EXPECT_LT(geometry::Distance(arc.box.min, arcBefore.box.min) + geometry::Distance(arc.box.max, arcBefore.box.max), 6);
        EXPECT_NEAR(arc.volume, arcBefore.volume, 0.01 * arcBefore.volume);
    }
}

TEST(Sdnf, CurvedBeamsBesideTheirLineComeBackWithTheirOwnRadius) {
    System system;
    for (const int plane : {0, 1, 2}) {
        system.NewModel("from" + std::to_string(plane));
        db_part_s beam = part("IPE200");
        beam.place.plane = plane;
        // The line has a chord of 4000 and a rise of 900, hence a radius of (2000 * 2000 + 900 *
        // 900) / 1800 = 2672. A solid that lies 400 beside it in the plane of the arc has another
        // one, and bending it by the line's radius would show in its box.
        beam.place.planeOffset = 400;
        models().CreateCurvedBeam(beam, {0, 0, 0}, {2000, 900, 0}, {4000, 0, 0});
        models().CommitChanges();
        Arc_s before, after;
        shapes(before);
        const std::string file = exportAll({{"type", "4"}, {"sdnf_version_number", "1"}, {"consider_offsets", "1"}});
        system.NewModel("to" + std::to_string(plane));
        import(file, {{"type", "0"}, {"sdnf_version_number", "1"}, { "consider_offsets", "1" }});
        shapes(after);
        ASSERT_GT(after.volume, 0);
        EXPECT_LT(geometry::Distance(after.box.min, before.box.min) + geometry::Distance(after.box.max, before.box.max), 10) << plane;
    }
}

TEST(Sdnf, BeamsThatSlopeByTheirEndOffsetsComeBack) {
    System system;
    // Offsets of start and end, with the first number along the beam. The first pair lengthens a
    // beam of 6000 to 7000 and moves its end 200 off the line, so the solid is no longer parallel
    // to the line it was drawn on.
    const std::pair<std::array<double, 3>, std::array<double, 3>> ends[] = {
        {{-1000, 0, 0}, {0, 0, -200}}, {{300, 0, 250}, {0, 400, 0}}, {{0, -150, 300}, {500, 0, 0}}};
    const Vector_c ways[] = {{6000, 0, 0}, {0, 0, 4000}, {3000, 2000, -1000}};
    system.NewModel("from");
    // i % 3 picks the plane and the offsets, i / 3 the depth and the direction, so the nine beams
    // cover all pairs of the two. They stand 5000 apart.
    for (int i = 0; i < 9; ++i) {
        db_part_s beam = part("UPN200");
        beam.place = {i % 3, i, i / 3, 10, i % 2 ? 20.0 : 0.0, -5, ends[i % 3].first, ends[i % 3].second};
        models().CreateBeam(beam, {0, i * 5000.0, 0}, Vector_c{0, i * 5000.0, 0} + ways[i / 3]);
    }
    Arc_s unused;
    const std::vector<std::string> before = shapes(unused);
    const std::string file = exportAll({{"type", "4"}, {"consider_offsets", "1"}});
    system.NewModel("to");
    import(file, {{"type", "0"}, { "consider_offsets", "1" }});
    EXPECT_EQ(shapes(unused), before) << file;
}

TEST(Sdnf, MirroredCutAndPlainPartsComeBack) {
    System system;
    for (const bool isVersion3 : {false, true})
        for (const char* type : {"4", "6"}) {
            const std::string version = isVersion3 ? "1" : "0", name = version + type;
            system.NewModel("from" + name);
            makeBeams();
            const std::vector<int> beams = productmodel::Structural().ObjectIds(DB_PART);
            for (size_t i = 0; i < beams.size(); ++i) {
                // With four beams, i % 2 and i / 2 run through the four combinations of the two
                // mirror attributes.
                models().SetAttribute(beams[i], "SDNF_MIRROR_X", int(i % 2));
                models().SetAttribute(beams[i], "SDNF_MIRROR_Y", int(i / 2));
                // The plane leans by only 40 in 900, enough to tell it from a square cut while the
                // start still stays near x = 700.
                const Vector_c cut[] = {{700, 0, 0}, {700, 900, 0}, {740, 0, 900}};
                ASSERT_TRUE(models().CreateFitting(beams[i], cut));
            }
            for (const int depth : {0, 1, 2}) {  // seen from either side
                db_part_s plate = part("PL10");
                plate.place.depth = depth;
                const double y = depth * 1000;
                models().CreatePlate(plate, {{6000, y, 0}, {6300, y, 0}, {6300, y + 200, 0}, {6000, y + 200, 0}});
                // The same kind of plate with its corners in the opposite order, so its normal
                // points the other way and depth falls on the other side.
                models().CreatePlate(plate, {{7000, y, 0}, {7000, y + 200, 0}, {7300, y + 200, 0}, {7300, y, 0}});
            }
            Arc_s unused;
            // Keeps only the last bracket of the channels' texts, as the rest depends on the slant
            // of the cut. Sorting again is needed because the shortened texts have another order.
            const auto withoutCuts = [](std::vector<std::string> shapes) {  // a fitting comes back square to its beam
                for (std::string& shape : shapes)
                    if (shape.starts_with("UPN")) shape = shape.substr(shape.rfind('('));
                std::ranges::sort(shapes);
                return shapes;
            };
            const std::vector<std::string> before = withoutCuts(shapes(unused));
            ASSERT_EQ(before.size(), 10u);
            const std::string file = exportAll({{"type", type}, {"sdnf_version_number", version}, {"include_cuts", "1"}});
            system.NewModel("to" + name);
            import(file, {{"type", "0"}, { "sdnf_version_number", version }});
            EXPECT_EQ(withoutCuts(shapes(unused)), before) << name << tools::LoadFile(path("in.log")).value_or("");
            // What withoutCuts removed is checked here by the boxes: the start must lie near the
            // cut at 700 and the far end, which was not cut, near 3100.
            for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
                db_part_s beam;
                models().ReadObjectRecord(id, DB_PART, beam);
                if (beam.profile != "UPN200") continue;
                geometry::Extrema_c box;
                models().GetExtrema(id, 0, box);
                EXPECT_NEAR(box.min.x, 700, 120) << name << " is cut at its start";
                EXPECT_NEAR(box.max.x, 3100, 120);
            }
        }
}

TEST(Sdnf, CutsSetAnEndBackOnlyWhereTheyCutIt) {
    System system;
    system.NewModel();
    db_part_s beam = part("IPE300"), ring = part("IPE200");
    models().CreateBeam(beam, {0, 0, 0}, {3000, 0, 0});
    // The first plane only takes off the bottom corner and would meet the line at x = -100, before
    // the beam begins. The second runs along the beam and meets the line at x = 2000. Neither may
    // move an end.
    const Vector_c corner[] = {{50, 0, -150}, {50, 100, -150}, {0, 0, -100}}, taper[] = {{0, 0, -100}, {0, 100, -100}, {3000, 0, 50}};
    models().CreateLineCut(beam.id, corner);
    models().CreateLineCut(beam.id, taper);
    // The deeper cut counts. It comes first and the shallower one after it, so neither the last
    // cut (10) nor their sum (40) gives the expected 30.
    for (const double x : {30, 10}) {
        const Vector_c square[] = {{x, 0, 0}, {x, 100, 0}, {x, 0, 100}};
        models().CreateLineCut(beam.id, square);
    }
    const std::string line = "\n0.000000 1.000000 0.000000 ";
    // Six coordinates of the ends and then two setbacks. Type 4 leaves the start at 0 and writes
    // 30 as its setback; type 6 moves the start itself to 30 and writes none.
    for (const auto& [type, ends] : {std::pair("4", "0.000000 0.000000 0.000000 3000.000000 0.000000 0.000000 30.000000 0.000000\n"),
                                     {"6", "30.000000 0.000000 0.000000 3000.000000 0.000000 0.000000 0.000000 0.000000\n"}}) {
        const std::string file = exportAll({{"type", type}, {"include_cuts", "1"}});
        EXPECT_NE(file.find(line + ends), file.npos) << type << "\n" << file;
    }

    system.NewModel("ring");
    models().CreateCurvedBeam(ring, {0, 0, 0}, {2000, 2000, 0}, {4000, 0, 0});
    // The plane x = 1000 meets the arc at y = 1732, where it runs at 30 degrees to the x axis. The
    // cut is thus 30 degrees from square, which explains the wide tolerance of the boxes.
    const Vector_c across[] = {{1000, 0, 0}, {1000, 100, 0}, {1000, 0, 100}};
    models().CreateFitting(ring.id, across);
    geometry::Extrema_c before, after;
    models().GetExtrema(ring.id, 0, before);
    const std::string file = exportAll({{"type", "6"}, {"include_cuts", "1"}});
    system.NewModel("back");
    import(file, {{ "type", "0" }});
    const std::vector<int> parts = productmodel::Structural().ObjectIds(DB_PART);
    ASSERT_EQ(parts.size(), 1u) << file;
    models().GetExtrema(parts[0], 0, after);
    EXPECT_LT(geometry::Distance(before.min, after.min) + geometry::Distance(before.max, after.max), 120) << "its end is square to the arc";
}

TEST(Sdnf, ArcsComeBackAsLongAsTheirEndPlatesLeaveThem) {
    System system;
    constexpr double radius = 3000, plate = 40;
    int number = 0;
    for (const double degrees : {20, 90, 170, 180}) {
        system.NewModel("arc" + std::to_string(++number));
        // A point on a circle about the origin, share being the part of the whole angle: 0 is the
        // start, 0.5 the middle and 1 the end.
        const auto at = [&](double share, double r) {
            const double angle = degrees * share * std::numbers::pi / 180;
            return Vector_c{r * std::cos(angle), r * std::sin(angle), 0};
        };
        db_part_s ring = part("IPE200");
        models().CreateCurvedBeam(ring, at(0, radius), at(0.5, radius), at(1, radius));
        for (const int end : {0, 1}) {  // square to the arc
            // out points away from the centre and way along the arc in its direction. The planes
            // are set 40 inwards, forwards from the start and backwards from the end, as end
            // plates would need.
            const Vector_c out = at(end, 1), way{-out.y, out.x, 0}, p = out * radius + way * (end ? -plate : plate);
            const Vector_c plane[] = {p, p + out * 100, p + Vector_c{0, 0, 100}};
            models().CreateFitting(ring.id, plane);
        }
        // The volume stands in for the length: the section stays the same, so the ratio of two
        // volumes is that of the lengths.
        const double length = models().GetMass(ring.id).volume;
        geometry::Extrema_c before, after;
        models().GetExtrema(ring.id, 0, before);
        for (const char* type : {"4", "6"}) {
            // The second round exports the model that the first one imported, while the comparison
            // is still with the original arc.
            const std::string file = exportAll({{"type", type}, {"include_cuts", "1"}});
            system.NewModel("back" + std::to_string(++number));
            import(file, {{ "type", "0" }});
            const std::vector<int> parts = productmodel::Structural().ObjectIds(DB_PART);
            ASSERT_EQ(parts.size(), 1u) << file;
            models().GetExtrema(parts[0], 0, after);
            EXPECT_NEAR(models().GetMass(parts[0]).volume / length, 1, 0.001) << degrees << "\n" << file;
            EXPECT_LT(geometry::Distance(before.min, after.min) + geometry::Distance(before.max, after.max), 3) << degrees << "\n" << file;
        }
    }
}

TEST(Sdnf, BentPartsComeBackInStraightPieces) {  // from corner to corner, each turned as its leg is
    System system;
    const std::vector<std::vector<Vector_c>> lines{{{0, 0, 0}, {2000, 500, 0}, {2500, 2500, 0}},
                                                   {{0, 0, 0}, {0, 0, 3000}, {2500, 0, 4000}, {5000, 0, 3000}},
                                                   {{0, 0, 0}, {1500, 0, 1000}, {1500, 2000, 2500}},
                                                   {{0, 0, 0}, {1500, 0, 0}, {4000, 0, 0}}};
    // Adds up boxes and volumes of all parts, so that one bent part can be compared with the
    // several straight ones that replace it. The number of parts goes out through count.
    const auto whole = [](int& count) {
        geometry::Extrema_c box;
        double volume = 0;
        const std::vector<int> parts = productmodel::Structural().ObjectIds(DB_PART);
        for (const int id : parts) {
            geometry::Extrema_c own;
            models().GetExtrema(id, 0, own);
            box.Add(own.min);
            box.Add(own.max);
            volume += models().GetMass(id).volume;
        }
        count = int(parts.size());
        return std::pair(box, volume);
    };
    for (size_t i = 0; i < lines.size(); ++i) {
        system.NewModel("bent" + std::to_string(i));
        db_part_s bent = part("UPN100");
        bent.place = {1, 1, 2, 0, 0, 0, {}, {}};
        ASSERT_TRUE(models().CreatePolybeam(bent, lines[i]));
        if (i == 3) models().SetCornerChamfer(bent.id, 1, {{}, 4, 0, 0, 0});  // an arc through a point of its chord is none
        int count = 0;
        const auto [box, volume] = whole(count);
        const std::string file = exportAll({{"type", "4"}, {"include_cuts", "1"}});
        system.NewModel("straight" + std::to_string(i));
        import(file, {{ "type", "0" }});
        const auto [boxAfter, volumeAfter] = whole(count);
        // count now holds the pieces after the import, since the second call of whole has
        // overwritten it. A line of four points gives three pieces, also where the middle point
        // lies on a straight line.
        EXPECT_EQ(count, int(lines[i].size()) - 1);
        EXPECT_NEAR(volumeAfter, volume, 0.02 * volume) << i;
        EXPECT_LT(geometry::Distance(box.min, boxAfter.min) + geometry::Distance(box.max, boxAfter.max), 100) << i << " at the mitres";
    }
}

TEST(Sdnf, NoTwoRecordsHaveOneNumber) {
    System system;
    system.NewModel();
    db_part_s beam = part("IPE300"), bent = part("UPN100"), plate = part("PL10");
    models().CreateBeam(beam, {0, 0, 0}, {3000, 0, 0});
    models().SetAttribute(beam.id, "SDNF_MEMBER_NUMBER", 100500);  // as an import leaves it
    models().CreatePolybeam(bent, {{0, 1000, 0}, {2000, 1500, 0}, {2500, 3500, 0}});
    // The number directly after the beam's, with the plate's directly after it. The second piece
    // of the bent part therefore cannot just take the next number.
    models().SetAttribute(bent.id, "SDNF_MEMBER_NUMBER", 100501);
    models().CreatePlate(plate, {{0, 5000, 0}, {300, 5000, 0}, {300, 5200, 0}, {0, 5200, 0}});
    models().SetAttribute(plate.id, "SDNF_MEMBER_NUMBER", 100502);
    ASSERT_EQ(models().CopyObjects(productmodel::Structural().ObjectIds(DB_PART), {0, 0, 4000}, 1).size(), 3u);
    models().CommitChanges();
    // A global option, so it has to be switched off again at the end, or later exports would have
    // it too.
    optOptions_c::Get().SetBool("QZ_SDNF_EXPORT_INCLUDE_GLOBAL_ID", true);  // for version 2
    for (const char* version : {"0", "1"}) {
        const std::string file = exportAll({{"type", "4"}, {"sdnf_version_number", version}});
        std::vector<int> numbers;
        // Finds each PART and goes back to the start of its line, where the number stands. Signs
        // are dropped, so 5 and -5 would count as the same number.
        for (size_t at = 0; (at = file.find("\"PART\"", at)) != file.npos; ++at)
            numbers.push_back(std::abs(std::atoi(file.c_str() + file.rfind('\n', at) + 1)));
        // Beam and plate give one record each and the bent part two; with the copies that makes
        // eight.
        EXPECT_EQ(numbers.size(), 8u) << file;
        for (const int own : {100500, 100501, 100502}) EXPECT_EQ(std::ranges::count(numbers, own), 1) << own << "\n" << file;
        EXPECT_EQ(std::set(numbers.begin(), numbers.end()).size(), numbers.size()) << file;
    }
    optOptions_c::Get().SetBool("QZ_SDNF_EXPORT_INCLUDE_GLOBAL_ID", false);
}

TEST(Sdnf, TellsOfSlabsToFallsThatGoOutFlat) {
    System system;
    system.NewModel();
    db_part_s slab = part("PL200");
    models().CreatePlate(slab, {{0, 0, 0}, {3000, 0, 0}, {3000, 2000, 0}, {0, 2000, 0}});
    for (const double fall : {0.0, -50.0}) {
        // The level run comes first and must not warn. Then the same corner is lowered by 50,
        // which makes the slab's top uneven.
        models().SetCornerChamfer(slab.id, 1, {{}, 0, 0, 0, 0, fall, 0});
        for (const char* type : {"4", "7"}) {  // 7 is the XML transfer
            system.TakeLog();
            exportAll({{"type", type}});
            const std::string log = system.TakeLog();
            EXPECT_EQ(log.find("exported flat") != log.npos, fall != 0) << type << log;
        }
    }
}

TEST(Sdnf, TellsOfOpeningsThatTheFileCannotHold) {
    System system;
    system.NewModel();
    db_part_s sheet = part("PL10"), bar = part("D100");
    const int id = models().CreatePlate(sheet, {{0, 0, 0}, {900, 0, 0}, {900, 900, 0}, {0, 900, 0}});
    // True only if the warning is there and its line ends with this plate as the sole number.
    // Cutting at the line break keeps later messages out of the comparison.
    const auto told = [&](const char* type, const char* version) {
        system.TakeLog();
        exportAll({{"type", type}, {"sdnf_version_number", version}});
        const std::string log = system.TakeLog();
        const size_t at = log.find("Warning: plates that are exported without");
        return at != log.npos && log.substr(at, log.find('\n', at) - at).ends_with(": " + std::to_string(id));
    };
    for (const bool isBent : {false, true}) {
        const Vector_c start{300, 300, -50}, end{300, 300, 50};
        // The curved drill bulges by 10 at mid-height. Version 3 can hold the hole of a straight
        // round bar but not this one, so only the bent case may warn there.
        const int drill = isBent ? models().CreateCurvedBeam(bar, start, {310, 300, 0}, end) : models().CreateBeam(bar, start, end);
        const int cut = models().CutPartWithPart(id, drill);
        models().DeleteObject(drill);
        EXPECT_EQ(told("4", "1"), isBent);
        for (const char* type : {"0", "3", "4", "5", "7"}) EXPECT_TRUE(told(type, "0")) << type;  // PML, plain text, PDMS, XML
        // Deleting the cut closes the opening, and the same exports have to fall silent again.
        // This shows that the warning came from the opening and not from the plate.
        models().DeleteObject(cut);
        for (const char* type : {"0", "3", "4", "5", "7"}) EXPECT_FALSE(told(type, "0")) << type;
        EXPECT_FALSE(told("4", "1"));
    }
    models().SetCornerChamfer(id, 1, {{}, 2, 0, 100, 0});
    EXPECT_TRUE(told("4", "0")) << "only version 3 has round corners";
    EXPECT_FALSE(told("4", "1"));
}

TEST(Sdnf, FlatsBecomePlatesAndTwinSectionsTwoParts) {
    System system;
    system.NewModel("flats");
    db_part_s flat = part("PL10*200");
    models().CreateBeam(flat, {0, 0, 0}, {1000, 0, 500});
    Arc_s unused;
    // Keeps the two corners of the box and drops the name before the first bracket and the last
    // bracket. The flat comes back as a plate, so its name may differ although its place may not.
    const auto boxes = [&] {
        std::vector<std::string> found = shapes(unused);
        for (std::string& shape : found) shape = shape.substr(shape.find('('), shape.rfind('(') - shape.find('(') - 1);
        return found;
    };
    const std::vector<std::string> before = boxes();
    optOptions_c::Get().SetBool("QZ_SDNF_CONVERT_PL_PROFILE_TO_PLATE", true);
    const std::string plates = exportAll({{"type", "4"}, {"sdnf_version_number", "1"}});
    optOptions_c::Get().SetBool("QZ_SDNF_CONVERT_PL_PROFILE_TO_PLATE", false);
    EXPECT_NE(plates.find("Packet 20"), plates.npos);
    system.NewModel("plates");
    import(plates, {{"type", "0"}, { "sdnf_version_number", "1" }});
    EXPECT_EQ(boxes(), before);

    system.NewModel("single");
    db_part_s channel = part("UPN200");
    channel.place.rotation = 1;
    models().CreateBeam(channel, {0, 0, 0}, {3000, 0, 0});
    const std::string single = exportAll({{"type", "4"}});
    system.NewModel("twins");
    // The file asks for a gap of 12 between the twins. Each channel is 75 wide, so they lie from 6
    // to 81 on one side and from -81 to -6 on the other.
    ASSERT_TRUE(tools::SaveFile(path("twins.cnv"), "UPN 12\n"));
    import(single, {{"type", "0"}, { "twinprof_conv_file", "twins.cnv" }});
    const std::vector<std::string> expected{"(0.0 -81.0 -100.0) (3000.0 -6.0 100.0)", "(0.0 6.0 -100.0) (3000.0 81.0 100.0)"};
    EXPECT_EQ(boxes(), expected);
}

TEST(Sdnf, WritesTheLineThroughTheCardinalPoint) {
    System system;
    system.NewModel();
    db_part_s channel = part("UPN200");  // 200 x 75, upright beside the line: 10 mm to its right and 20 mm above it
    // Start and end are written through the section's corner: y = 200 - 10 = 190, and z = 300 + 20
    // + 1000 of the origin = 1320. The start offset of 5 moves x from 100 to 105 and is undone by
    // the -5 further down.
    channel.place = {2, 1, 1, 10, 0, 20, {5, 0, 0}, {0, 0, 0}};
    models().CreateBeam(channel, {100, 200, 300}, {3100, 200, 300});
    const std::string file = exportAll({{"type", "4"}, {"origin_z", "1000"}, {"pos_number_type", "2"}, {"revision_number", "7"}});
    const std::string expected = R"("PART" "QZ-)" + std::to_string(channel.id) + R"(" 7
"UPN200" "S235JR" 0.000000 0 0
0.000000 0.000000 1.000000 105.000000 190.000000 1320.000000 3100.000000 190.000000 1320.000000 0.000000 0.000000
10.000000 20.000000
-5.000000 0.000000 0.000000 0.000000 0.000000 0.000000
0 0 0 0 0 0 0 0 0 0 0 0
# out.txt end
)";
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Packet 10\n\"millimeters\" 1\n1 1 1 3 " + expected, file);
}

namespace {

// Mixes upper and lower case, leaves texts unquoted, writes 10 with a Fortran exponent as 1.0D+01
// and gives one member no material. The plate has its corners in feet and its thickness in inches.
constexpr char foreign[] = R"(# A file of another program, in feet and with its own habits
PACKET 00
Engineers
"The client"
S1
P1
01/02/24 10:00
0 "A"
AISC
0
Packet 10
"feet" 2
101 8 2 5 "trager" "b12" 0
IPE200 S235JR 0 0 0
0 0 1 0 0 10 1.0D+01 0 10 0 0
0 0
0 0 0 0 0 0
0 0 0 0 0 0 0 0 0 0 0 0
#!EXT comment STRING Primary beam
#!ext USER_FIELD_1 Float 2.5
102 5 1 5 "brace" "b13" 0
L100X100X10 "" 0 0 0
0 0 1 0 10 10 10 10 10 0 0
0 0
0 0 0 0 0 0
0 0 0 0 0 0 0 0 0 0 0 0
Packet 40
1
7 101 1 "c1"
Packet 20
"feet" "inches" 1
7 0 1 3 "plate"
"p1" "S235JR" 0.5 3
0 0 0
1 0 0
1 1 0
)";

// Reads the current model's parts in the order of their ids. The tests below rely on this being
// the order of the records in the file.
std::vector<db_part_s> parts() {
    std::vector<db_part_s> found;
    for (const int id : productmodel::Structural().ObjectIds(DB_PART)) models().ReadObjectRecord(id, DB_PART, found.emplace_back());
    return found;
}

}  // namespace

TEST(Sdnf, ReadsWhatOthersWrite) {
    System system;
    system.NewModel();
    std::string file = foreign;
    // Puts the single byte E4 in place of the a, which is not valid UTF-8 here. The name must
    // still arrive as an umlaut, in capitals.
    file[file.find("trager") + 2] = '\xE4';  // in the code page of its program
    // A file with the name of the log that is not a log. The import is asked to write one and must
    // leave these notes as they are.
    ASSERT_TRUE(tools::SaveFile(path("in.log"), "my notes"));
    import(file, {{"type", "0"}, {"create_logfile", "1"}, { "origin_x", "1000" }});
    EXPECT_EQ(tools::LoadFile(path("in.log")), "my notes");
    const std::vector<db_part_s> made = parts();
    ASSERT_EQ(made.size(), 3u) << tools::LoadFile(path("in.log")).value_or("");
    EXPECT_EQ(made[0].name + " " + made[0].group + " " + made[0].partNumber.prefix, "TRÄGER 5 B12");
    Vector_c p[3];
    models().GetCoordinateSystem(made[0].id, p);
    // Cardinal point 8 is the middle of the top, so the axis of the 200 deep beam lies 100 below
    // 10 feet: 3048 - 100 = 2948. In x the origin adds 1000, and the end is 3048 further on.
    EXPECT_LT(geometry::Distance(p[0], {1000, 0, 2948}), 0.01) << "its top lies at 10 feet";
    EXPECT_LT(geometry::Distance(p[1], {4048, 0, 2948}), 0.01);
    std::string text;
    EXPECT_TRUE(models().GetAttribute(made[0].id, "comment", text));
    EXPECT_EQ(text, "Primary beam");
    EXPECT_TRUE(models().GetAttribute(made[0].id, "CONN_CODE_END1", text));
    // Comes from packet 40, whose record names member 101 and its end 1.
    EXPECT_EQ(text, "C1");
    EXPECT_EQ(made[1].profile + " " + made[1].material, "L100*100*10 S235JR");
    // Half an inch, 0.5 * 25.4.
    EXPECT_EQ(made[2].profile, "PL12.7");
}

TEST(Sdnf, TakesAllRecordsWhateverTheirPacketCounts) {
    System system;
    const std::string count = "\"feet\" 2\n", end = "Packet 40\n", whole = foreign;
    // Imports a text into a new model and returns the number of parts, after checking whether the
    // log speaks of full success. The sentence is searched in the log's own spelling.
    const auto madeFrom = [&](const std::string& name, const std::string& file, bool isWhole) {
        system.NewModel(name);
        import(file, {{"type", "0"}, { "create_logfile", "1" }});
        const std::string log = tools::LoadFile(path("in.log")).value_or("");
        EXPECT_EQ(log.find("All parts transfered successfully") != log.npos, isWhole) << log;
        return parts().size();
    };
    for (const char* told : {"0", "1", "-1"}) {
        std::string file = whole;
        // The 7 skips "feet", its quotes and the space, so only the count is replaced. A count
        // that is too small or negative must neither lose records nor spoil the success.
        file.replace(file.find(count) + 7, 1, told);
        EXPECT_EQ(madeFrom(std::string("told") + told, file, true), 3u) << told;
    }
    // The stray line stands between two packets. It must cost the message of success, but no part.
    const std::string strange = std::string(whole).insert(whole.find(end), "what is this\n");
    EXPECT_EQ(madeFrom("strange", strange, false), 3u) << "the packets behind it are sound";
}

TEST(Sdnf, PlatesKeepTheirRoundEnds) {
    System system;
    const auto volume = [] { return models().GetMass(parts().at(0).id).volume; };
    const Parameters_t version3{{"type", "0"}, {"sdnf_version_number", "1"}};
    system.NewModel("round");
    db_part_s sheet = part("PL10");
    const int id = models().CreatePlate(sheet, {{0, 0, 0}, {300, 0, 0}, {300, 100, 0}, {0, 100, 0}});
    // Two roundings of 80 do not fit on an end of 100. The file has to describe what the model
    // really made of them, which the volumes compare.
    for (const int corner : {0, 1, 2, 3}) models().SetCornerChamfer(id, corner, {{}, 2, 0, 80, 0});  // more than fits
    models().CommitChanges();
    const double whole = volume();
    const std::string file = exportAll({{"type", "4"}, {"sdnf_version_number", "1"}});
    system.NewModel("back");
    import(file, version3);
    EXPECT_NEAR(volume(), whole, 0.005 * whole);

    std::string halfCircles =  // as others write them
        "Packet 00\n\"SDNF Version 3.0\"\na\nb\nc\nd\ne f\n0 g\nh\n0\nPacket 20\n\"millimeters\" \"millimeters\" 1\n"
        "1 0 0 1 \"plate\" 0\n\"p\" \"S235JR\" 10 7 0 1\n";
    // The outline is given twice, at z = 0 and z = 10, for the two faces of the plate. Points with
    // flag 2 lead through an arc, the middle one lying on it.
    for (const char* z : {" 0 ", " 10 "})
        for (const auto& [p, flag] :
             {std::pair("0 0", "1"), {"200 0", "2"}, {"250 50", "2"}, {"200 100", "1"}, {"0 100", "2"}, {"-50 50", "2"}, {"0 0", "0"}})
            halfCircles += std::string(p) + z + flag + "\n";
    halfCircles += "1 \"\" 0 \"\" \"\" \"\" \"\" 0 0\n0 0 0\n0 0 0 0 0\n0 0 0 0 0 0\n";
    system.NewModel("others");
    import(halfCircles, version3);
    // A rectangle of 200 by 100 and two half circles of radius 50 give about 278540. With straight
    // lines through the same points it would be 250000, well outside the tolerance.
    EXPECT_NEAR(volume(), (200 * 100 + M_PI * 50 * 50) * 10, 2000);
}

TEST(Sdnf, TheCardinalPointLiesOnTheLine) {  // whichever way the member runs and its height points
    System system;
    // Direction of the member and the way its height points. The last one runs obliquely in plan;
    // each is 3000 long.
    const std::pair<Vector_c, Vector_c> cases[] = {{{3000, 0, 0}, {0, 0, 1}},   {{3000, 0, 0}, {0, -1, 0}}, {{-3000, 0, 0}, {0, 0, -1}},
                                                   {{0, 0, 3000}, {0, 1, 0}},   {{0, 0, -3000}, {1, 0, 0}}, {{0, 3000, 0}, {-1, 0, 0}},
                                                   {{2400, 1800, 0}, {0, 0, 1}}};
    // The 63 is the number of records written below, seven cases with nine cardinal points. Adding
    // a case means changing it.
    std::string file = "Packet 00\na\nb\nc\nd\ne f\n0 g\nh\n0\nPacket 10\n\"millimeters\" 63\n";
    for (const auto& [way, up] : cases)
        for (int cardinal = 1; cardinal <= 9; ++cardinal)
            file += tools::FormatText("%d %d 1 1 \"b\" \"m\" 0\n\"P200*100*8\" \"S235JR\" 0 0 0\n%g %g %g 500 600 700 %g %g %g 0 0\n",
                                      cardinal, cardinal, up.x, up.y, up.z, 500 + way.x, 600 + way.y, 700 + way.z) +
                    "0 0\n0 0 0 0 0 0\n0 0 0 0 0 0 0 0 0 0 0 0\n";
    system.NewModel();
    import(file, {{"type", "0"}, { "sdnf_version_number", "0" }});
    const std::vector<db_part_s> made = parts();
    ASSERT_EQ(made.size(), 63u);
    for (size_t i = 0; i < made.size(); ++i) {
        const auto& [way, y] = cases[i / 9];
        const Vector_c z = geometry::Cross(geometry::Normalised(way), y);
        // Cardinal points count from 1 at the bottom, three to a row. Point 8 has i % 9 = 7, thus
        // row 1 and column 0: the line is at the middle of the top and the section's centre 100
        // below it.
        const double row = int(i % 9 / 3) - 1, column = int(i % 3) - 1;
        geometry::Extrema_c box;
        models().GetExtrema(made[i].id, 0, box);
        // The section is symmetrical, so the centre of the box is that of the member, half way
        // along and set off against the cardinal point.
        const Vector_c expected = Vector_c{500, 600, 700} + way / 2 - y * (row * 100) - z * (column * 50);
        EXPECT_LT(geometry::Distance((box.min + box.max) / 2, expected), 0.01) << "case " << i / 9 << ", cardinal point " << i % 9 + 1;
    }
}

TEST(Sdnf, SurvivesBrokenFiles) {
    System system;
    system.NewModel();
    makeEveryKind();
    const std::string whole = exportAll({{"type", "4"}, {"sdnf_version_number", "1"}});
    // The import must have run far enough to write its opening line, and must not report success.
    // Getting here at all shows that it came back from the broken text.
    const auto expectRefused = [&](const std::string& text, const std::string& what) {
        import(text, {{"type", "0"}, {"sdnf_version_number", "1"}, { "create_logfile", "1" }});
        const std::string log = tools::LoadFile(path("in.log")).value_or("");
        EXPECT_EQ(log.find("All parts transfered successfully"), log.npos) << what;
        EXPECT_NE(log.find("SDNF Import begin"), log.npos) << what;
    };
    // packets is the start of the first member record: the 12 leads past the packet's heading into
    // the line with unit and count, whose end is then found. The cuts in the next line fall
    // between there and the last group of zeros.
    const size_t packets = whole.find("\n", whole.find("Packet 10") + 12) + 1, end = whole.rfind("0 0 0");
    for (size_t i = 0; i < 20; ++i) expectRefused(whole.substr(0, packets + (end - packets) * i / 20), "cut off " + std::to_string(i));
    for (const char* number : {"nan", "1e300", "-99999999999", "2147483647"}) {
        std::string text = whole;
        for (const char* packet : {"Packet 10\n", "Packet 20\n"}) {
            // Finds the first digit of the count, as the unit before it has none. Unlike the small
            // wrong counts that are accepted, these are no numbers, overflow or promise far more
            // records than follow.
            const size_t count = text.find_first_of("123456789", text.find(packet) + 10);
            text.replace(count, 1, number);
        }
        expectRefused(text, number);
    }
    expectRefused(whole.substr(0, packets) + std::string(100000, '7') + whole.substr(packets), "an endless line");
}

TEST(Sdnf, ReadsTheUnitsThatOthersWrite) {
    System system;
    // The length of 6 in each unit: 6 * 304.8 = 1828.8 for feet and 6 * 25.4 = 152.4 for inches.
    // Capitals make no difference, and an unknown unit is read as millimetres.
    const std::pair<const char*, double> cases[] = {{"millimeters", 6}, {"mm", 6},      {"centimeters", 60}, {"Metres", 6000},
                                                    {"meters", 6000},   {"m", 6000},    {"FT", 1828.8},      {"feet", 1828.8},
                                                    {"in", 152.4},      {"furlongs", 6}};
    for (const auto& [unit, length] : cases) {
        system.NewModel(unit);
        import("Packet 00\na\nb\nc\nd\ne f\n0 g\nh\n0\nPacket 10\n\"" + std::string(unit) +
                   "\" 1\n1 5 1 1 \"b\" \"m\" 0\n\"P200*100*8\" \"S235JR\" 0 0 0\n0 0 1 0 0 0 6 0 0 0 0\n"
                   "0 0\n0 0 0 0 0 0\n0 0 0 0 0 0 0 0 0 0 0 0\n",
               {{"type", "0"},
                { "sdnf_version_number",
                  "0" }});
        const std::vector<db_part_s> made = parts();
        ASSERT_EQ(made.size(), 1u) << unit;
        geometry::Extrema_c box;
        models().GetExtrema(made[0].id, 0, box);
        EXPECT_NEAR(box.max.x - box.min.x, length, 0.01) << unit;
    }
}
