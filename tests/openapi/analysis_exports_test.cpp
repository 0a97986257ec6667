// What .NET code does with analysis models, in the records that it sends.

#include <gtest/gtest.h>

#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "openapi/analysis/analysis_model_exports.h"
#include "openapi/analysis/analysis_part_exports.h"
#include "openapi/analysis/design_exports.h"
#include "openapi/analysis/load_exports.h"
#include "openapi/analysis/member_exports.h"
#include "openapi/analysis/node_exports.h"
#include "openapi/analysis/object_enumerator.h"
#include "openapi/analysis/property_exports.h"
#include "support/system.h"

namespace {

struct AnalysisExports : testing::Test {  // a beam of 6 m in the analysis model "Hall", which holds everything
    // The model "Hall" is made through the same exported function that the tests use. Sending the
    // same record a second time has to fail, as the name identifies a model.
    AnalysisExports() {
        system.NewModel();
        system.Run("acmd_create_part_by_two_points", "beam", {"pos#0:0:0", "pos#6000:0:0"});
        beam = productmodel::Structural().ObjectIds(DB_PART).at(0);
        auto model = New<dotAdModelRecord>();
        model->creationMethod = 1;
        model->analysisMethod = 1;
        model->iterationCount = 20;
        model->iterationAccuracy = 0.01;
        EXPECT_EQ(DotAnalysisExportInsertAnalysisModel(model.get()), 1);
        EXPECT_EQ(DotAnalysisExportInsertAnalysisModel(model.get()), 0) << "the name is taken";
    }

    // Makes a record that is addressed to "Hall". The kinds of records keep their header at
    // different depths, so the branch is chosen at compile time by what the type has. The test for
    // head.head must come before the one for head alone, which such a record would also satisfy.
    // Where there is no object identifier, the id is ignored.
    template <class Record>
    static std::unique_ptr<Record> New(int id = 0) {
        auto record = std::make_unique<Record>();
        if constexpr (requires { record->head.object; }) {
            dotWrite(record->head.modelName, "Hall");
            record->head.object.id = id;
        } else if constexpr (requires { record->head.head; }) {
            dotWrite(record->head.head.modelName, "Hall");
            record->head.head.object.id = id;
        } else if constexpr (requires { record->head; }) {
            dotWrite(record->head.modelName, "Hall");
        } else {
            dotWrite(record->modelName, "Hall");
        }
        return record;
    }
    // Collects a whole list from the pages that the handler returns. Each round begins after the
    // entries received so far: 120 nodes come as 99 from 0 and then 21 from 99. A return of 0 ends
    // the loop too, which is how an empty kind gives an empty list. The owner of the listed
    // objects goes into first or second, depending on the kind.
    static Ids_t List(int kind, int first = 0, int second = 0, int subKind = 0, int materialClass = 0) {
        Ids_t ids;
        auto page = New<dotAdEnumeratorRecord>();
        page->type = 3;
        page->kind = kind;
        page->first = first;
        page->second = second;
        page->subKind = subKind;
        page->materialClass = materialClass;
        do {
            if (!DotAnalysisExportEnumeratorHandler(page.get())) break;
            ids.insert(ids.end(), page->ids, page->ids + page->count);
            page->start += page->count;
        } while (page->more);
        return ids;
    }

    System system;
    int beam = 0;
};

}  // namespace

TEST_F(AnalysisExports, ListInPiecesAndBeginAnewWhenAClientGivesUp) {
    auto node = New<dotAdNodeRecord>();
    // The nodes lie at 50 to 5900, all inside the beam. With its two ends that makes 120 nodes,
    // and 119 members between them, enough for more than one page.
    for (int i = 1; i <= 118; ++i) {
        node->position = {i * 50.0, 0, 0};
        node->isInserted = 1;
        ASSERT_EQ(DotAnalysisExportInsertAnalysisNode(node.get()), 1);
    }
    auto page = New<dotAdEnumeratorRecord>();
    page->type = 3;
    page->kind = DOT_AD_NODE;
    ASSERT_EQ(DotAnalysisExportEnumeratorHandler(page.get()), 1);
    EXPECT_EQ(std::pair(page->count, page->more), std::pair(99, 1));
    // The copy has all that the first page left in the record, and only the kind differs. The
    // answer has to be the one bar, with nothing more to come.
    auto other = std::make_unique<dotAdEnumeratorRecord>(*page);
    other->kind = DOT_AD_BAR;
    ASSERT_EQ(DotAnalysisExportEnumeratorHandler(other.get()), 1);
    EXPECT_EQ(std::pair(other->count, other->more), std::pair(1, 0)) << "not the rest of the nodes";

    EXPECT_EQ(List(DOT_AD_NODE).size(), 120u);
    EXPECT_EQ(List(DOT_AD_MEMBER).size(), 119u);
    page->kind = DOT_AD_NODE_LINK;
    // The value 7 is a mark, which shows whether the handler writes into a record when it has
    // nothing to return.
    page->count = 7;
    EXPECT_EQ(DotAnalysisExportEnumeratorHandler(page.get()), 0);
    EXPECT_EQ(page->count, 7) << "nothing is there, nothing is written";
    // With a start of -1 the call succeeds even for a kind that has nothing to list.
    page->start = -1;
    EXPECT_EQ(DotAnalysisExportEnumeratorHandler(page.get()), 1);
    EXPECT_EQ(DotAnalysisExportEnumeratorHandler(nullptr), 0);
}

TEST_F(AnalysisExports, ReadAndWriteTheSettingsOfAModel) {
    auto model = New<dotAdModelRecord>();
    ASSERT_EQ(DotAnalysisExportSelectAnalysisModel(model.get()), 1);
    EXPECT_EQ(dotRead(model->engine), "frame");
    EXPECT_EQ(model->status, 4) << "not calculated";
    // The record has neither name nor identifier and finds nothing. The identifier alone is
    // enough, and the name is then filled in.
    auto byId = std::make_unique<dotAdModelRecord>();
    EXPECT_EQ(DotAnalysisExportSelectAnalysisModel(byId.get()), 0);
    byId->head.object = model->head.object;
    ASSERT_EQ(DotAnalysisExportSelectAnalysisModel(byId.get()), 1);
    EXPECT_EQ(dotRead(byId->head.modelName), "Hall");
    // Written through the record with the name and read through the one with the identifier, so
    // both must lead to the same model.
    model->iterationCount = 33;
    model->curvedMode = 1;
    ASSERT_EQ(DotAnalysisExportModifyAnalysisModel(model.get()), 1);
    ASSERT_EQ(DotAnalysisExportSelectAnalysisModel(byId.get()), 1);
    EXPECT_EQ(std::pair(byId->iterationCount, byId->curvedMode), std::pair(33, 1));

    auto job = New<dotAdJobPropertiesRecord>();
    dotWrite(job->texts[5], "Comment");
    dotWrite(job->texts[3], "Part 7");
    ASSERT_EQ(DotAnalysisExportModifyAnalysisModelJobProperties(job.get()), 1);
    std::array<std::string, 12> stored;
    dotAdGetAnalysisModel("Hall")->GetJob(stored);
    // Text 5 of the record is entry 3 of the model and text 3 is entry 4, which is why the comment
    // comes first.
    EXPECT_EQ(stored[3] + stored[4], "CommentPart 7") << "the model has them in another order";

    // More entries than the record has survive a change of the others.
    Modal_s modal;
    // The record takes 99 entries, so the last 21 never reach the client. When it sends its record
    // back they must still be in the model.
    for (int i = 0; i < 120; ++i) {
        modal.groups.push_back(i);
        modal.factors.push_back(i / 2.0);
        modal.directions.push_back(1);
    }
    dotAdGetAnalysisModel("Hall")->SetModal(modal);
    auto modes = New<dotAdModalPropertiesRecord>();
    ASSERT_EQ(DotAnalysisExportSelectAnalysisModelModalAnalysisProperties(modes.get()), 1);
    EXPECT_EQ(modes->groupCount, 99);
    modes->count = 4;
    modes->factors[3] = 9;
    ASSERT_EQ(DotAnalysisExportModifyAnalysisModelModalAnalysisProperties(modes.get()), 1);
    // The same two changes are made to the original, which is then compared as a whole: factor 3
    // goes from 1.5 to 9, and entries 99 to 119 are as they were.
    modal.count = 4;
    modal.factors[3] = 9;
    Modal_s read;
    dotAdGetAnalysisModel("Hall")->GetModal(read);
    EXPECT_EQ(read, modal);

    auto spectrum = New<dotAdSpectrumPropertiesRecord>();
    spectrum->y = 0.3;
    spectrum->f2 = 5;
    // Two ratios are sent and only the second is filled, so the first has to arrive as 0 and not
    // be left out.
    spectrum->ratiosZ.count = 2;
    spectrum->ratiosZ.values[1] = 0.07;
    ASSERT_EQ(DotAnalysisExportModifyAnalysisModelSpectrumProperties(spectrum.get()), 1);
    Spectrum_s values;
    dotAdGetAnalysisModel("Hall")->GetSpectrum(values);
    // Named fields of the record are kept by number in the model: y is value 7 and f2 is value 16.
    EXPECT_EQ(values.values[7], 0.3);
    EXPECT_EQ(values.values[16], 5);
    EXPECT_EQ(values.ratiosZ, (std::vector{0.0, 0.07}));

    // The name of the part defaults is reserved. Selecting, changing and inserting must all refuse
    // it, each with 0.
    for (const auto deed :
         {DotAnalysisExportSelectAnalysisModel, DotAnalysisExportModifyAnalysisModel, DotAnalysisExportInsertAnalysisModel}) {
        dotWrite(model->head.modelName, dotAdPartDefaults);
        EXPECT_EQ(deed(model.get()), 0) << "the part defaults are no model of their own";
    }
    EXPECT_EQ(DotAnalysisExportDeleteAnalysisModel(&New<dotAdModelRecord>()->head), 1);
    EXPECT_EQ(List(DOT_AD_MODEL), Ids_t());
}

TEST_F(AnalysisExports, ChangeAPartAndKeepWhatTheRecordDoesNotHave) {
    // Set directly in the model, since the record is to be written back without this value. It has
    // to be there after the change.
    dotAdGetAnalysisModel("Hall")->StorePartValue(beam, 2, 4.5);
    auto part = New<dotAdPartRecord>();
    part->part.id = beam;
    ASSERT_EQ(DotAnalysisExportSelectAnalysisPart(part.get()), 1);
    const std::string profile = dotRead(part->section.name);
    EXPECT_FALSE(profile.empty());
    EXPECT_EQ(part->materialRecord.type, 1);
    EXPECT_EQ(dotRead(part->designCode.name), "EN 1993-1-1, elastic");

    part->end.connection.codes[4] = 1;
    part->end.offset.x = 250;
    // Both entries name load group 7. The model keeps one factor for each group, and the later one
    // wins: 3 and not 1.
    part->loadFactorCount = 2;
    part->loadGroups[0] = part->loadGroups[1] = 7;
    part->loadFactors[0] = 1;
    part->loadFactors[1] = 3;
    part->connectivityTolerance = 0.5;
    ASSERT_EQ(DotAnalysisExportModifyAnalysisPart(part.get()), 1);
    coAnalysisPart_c stored;
    ASSERT_TRUE(stored.Select(part->head.object.id));
    EXPECT_EQ(stored.Record().end.connection.code[4], 1);
    EXPECT_EQ(stored.Record().longitudinalOffset[1], 250);
    EXPECT_EQ(stored.Record().loadGeneration, (std::map<int, double>{{7, 3}}));
    // The 0.5 that was sent is not taken over, and the value stays at -1.
    EXPECT_EQ(stored.Record().connectivityTolerance, -1);
    EXPECT_EQ(stored.Record().designValues, (std::map<int, double>{{2, 4.5}}));
    // The profile and material were filled in by the selection and sent back unchanged. They must
    // not be stored as the part's own, or it would no longer change with the beam.
    EXPECT_EQ(stored.Record().profile + stored.Record().material, "") << "they still follow the beam";

    auto bar = New<dotAdBarRecord>(List(DOT_AD_BAR, beam).at(0));
    ASSERT_EQ(DotAnalysisExportSelectAnalysisBar(bar.get()), 1);
    EXPECT_EQ(dotRead(bar->profile), profile);
    // The beam ends at 6000, and the offset of 250 that was set above lengthens the bar.
    EXPECT_EQ(bar->end, (Vector_c{6250, 0, 0}));
    EXPECT_EQ(DotAnalysisExportDeleteAnalysisBar(bar.get()), 0) << "it goes with the beam";

    // The record is used again for a bar of its own, 3000 above the beam. Inserting it puts the
    // new identifier into the record, so the deletion below is of this bar, which unlike the
    // beam's may go by itself.
    bar->start = {0, 0, 3000};
    bar->end = {6000, 0, 3000};
    ASSERT_EQ(DotAnalysisExportInsertAnalysisBar(bar.get()), 1);
    EXPECT_EQ(List(DOT_AD_BAR).size(), 2u);
    EXPECT_EQ(DotAnalysisExportDeleteAnalysisBar(bar.get()), 1);
    EXPECT_EQ(DotAnalysisExportDeleteAnalysisPart(part.get()), 1);
    // Deleting the analysis part takes its computed bar along.
    EXPECT_EQ(List(DOT_AD_BAR), Ids_t());

    auto defaults = New<dotAdPartRecord>();
    // Under this reserved name the record holds the defaults of the given beam for models that are
    // made later.
    dotWrite(defaults->head.modelName, dotAdPartDefaults);
    defaults->part.id = beam;
    ASSERT_EQ(DotAnalysisExportSelectAnalysisPart(defaults.get()), 1) << "made when they are asked for";
    defaults->start.isSupport = 1;
    ASSERT_EQ(DotAnalysisExportModifyAnalysisPart(defaults.get()), 1);
    // The second beam and the model "Other" come after the defaults were changed. The first beam
    // has to start with a support in the new model, and the second, for which nothing was set,
    // without one.
    system.Run("acmd_create_part_by_two_points", "beam", {"pos#0:9000:0", "pos#6000:9000:0"});
    auto other = New<dotAdModelRecord>();
    dotWrite(other->head.modelName, "Other");
    other->creationMethod = 1;
    ASSERT_EQ(DotAnalysisExportInsertAnalysisModel(other.get()), 1);
    for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
        auto made = New<dotAdPartRecord>();
        dotWrite(made->head.modelName, "Other");
        made->part.id = id;
        ASSERT_EQ(DotAnalysisExportSelectAnalysisPart(made.get()), 1);
        EXPECT_EQ(made->start.isSupport, id == beam) << "the defaults of one beam are not those of the other";
    }
}

TEST_F(AnalysisExports, ReleaseMembersInsideABarAndHoldNodes) {
    auto node = New<dotAdNodeRecord>();
    // The node divides the bar of the beam into two members, from 0 to 2000 and from 2000 to 6000.
    // The release is set at the start of the second one.
    node->position = {2000, 0, 0};
    node->isInserted = 1;
    ASSERT_EQ(DotAnalysisExportInsertAnalysisNode(node.get()), 1);
    const Ids_t members = List(DOT_AD_MEMBER);
    ASSERT_EQ(members.size(), 2u);
    auto member = New<dotAdMemberRecord>(members[1]);
    ASSERT_EQ(DotAnalysisExportSelectAnalysisMember(member.get()), 1);
    ASSERT_EQ(member->start, (Vector_c{2000, 0, 0}));
    constexpr int aboutAxis = 3;  // which ends of beams hold
    member->startRelease.codes[aboutAxis] = 1;
    ASSERT_EQ(DotAnalysisExportModifyAnalysisMember(member.get()), 1);
    AnalysisMember_c first, second;
    analysis::AnalysisModel_i& model = *dotAdGetAnalysisModel("Hall");
    // The second round reads the members after the model was rebuilt. A release that was kept only
    // in the computed members would be lost there.
    for (const char* when : {"at once", "computed anew"}) {
        ASSERT_TRUE(model.GetMember(members[0], first) && model.GetMember(members[1], second));
        EXPECT_EQ(second.start.release.code[aboutAxis], 1) << when;
        EXPECT_EQ(first.end.release.code[aboutAxis], 0) << "only one side of the node is a hinge";
        EXPECT_EQ(first.start.release.code[aboutAxis], 0) << when;
        model.Rebuild();
    }
    dotWrite(member->startSection.name, "IPE500");
    ASSERT_EQ(DotAnalysisExportModifyAnalysisMember(member.get()), 1);
    ASSERT_TRUE(model.GetMember(members[0], first));
    // The section was changed on the second member, but both belong to one bar, so the first has
    // it too.
    EXPECT_EQ(first.start.section, "IPE500");
    dotWrite(member->endSection.name, "no such profile");
    EXPECT_EQ(DotAnalysisExportModifyAnalysisMember(member.get()), 0);

    // Of the three nodes only the one at 2000 was inserted, and only that one can be deleted. The
    // list was taken before the loop, so deleting doesn't disturb it. The node at 6000 is skipped,
    // and the one at 0 gets a support.
    for (const int id : List(DOT_AD_NODE)) {  // a computed node, which is stored now
        auto end = New<dotAdNodeRecord>(id);
        ASSERT_EQ(DotAnalysisExportSelectAnalysisNode(end.get()), 1);
        EXPECT_EQ(DotAnalysisExportDeleteAnalysisNode(end.get()), end->isInserted);
        if (end->isInserted || end->position.x != 0) continue;
        EXPECT_EQ(end->support.codes[0], 1) << "free";
        end->isSupported = 1;
        end->support.codes[0] = 0;
        ASSERT_EQ(DotAnalysisExportModifyAnalysisNode(end.get()), 1);
        *end->head.modelName = '\0';
        // Changing a computed node stores it, and the record then has its new identifier. The name
        // of the model was emptied before, so the node is found by the identifier alone.
        ASSERT_EQ(DotAnalysisExportSelectAnalysisNode(end.get()), 1) << "under its new identifier";
        EXPECT_EQ(std::pair(end->isSupported, end->support.codes[0]), std::pair(1, 0));
    }
    const Ids_t nodes = List(DOT_AD_NODE);
    ASSERT_EQ(nodes.size(), 2u);
    model.Update();
    EXPECT_EQ(model.GetWarningCount(), 0);
    // The same record inserts another node, 500 beside the axis. The warning is counted only after
    // an update, so the model is updated before each count.
    node->position = {2000, 500, 0};
    ASSERT_EQ(DotAnalysisExportInsertAnalysisNode(node.get()), 1);
    model.Update();
    EXPECT_EQ(model.GetWarningCount(), 1) << "it lies beside the beam";
    ASSERT_EQ(DotAnalysisExportDeleteAnalysisNode(node.get()), 1);
    auto link = New<dotAdNodeLinkRecord>();
    link->start.id = nodes[0];
    // There is no node 999, and a link with one missing end is refused.
    link->end.id = 999;
    EXPECT_EQ(DotAnalysisExportInsertAnalysisNodeLink(link.get()), 0);
    link->end.id = nodes[1];
    ASSERT_EQ(DotAnalysisExportInsertAnalysisNodeLink(link.get()), 1);
    EXPECT_EQ(List(DOT_AD_NODE_LINK), Ids_t{link->head.object.id});
    // The flag in the record decides here: marked as not inserted the link is left alone, and
    // marked as inserted it is deleted.
    link->isInserted = 0;
    EXPECT_EQ(DotAnalysisExportDeleteAnalysisNodeLink(link.get()), 0);
    link->isInserted = 1;
    EXPECT_EQ(DotAnalysisExportDeleteAnalysisNodeLink(link.get()), 1);
}

TEST_F(AnalysisExports, MakeAnAreaNodeByNodeAndHoldItsEdge) {
    auto area = New<dotAdAreaRecord>();
    // The area starts without an outline and gets its corners one at a time below.
    ASSERT_EQ(DotAnalysisExportInsertAnalysisArea(area.get()), 1);
    const int id = area->head.object.id;
    Ids_t corners;
    for (const Vector_c& at : {Vector_c{0, 9000, 0}, {4000, 9000, 0}, {4000, 12000, 0}, {0, 12000, 0}}) {
        auto node = New<dotAdNodeRecord>();
        node->position = at;
        node->isInserted = 1;
        ASSERT_EQ(DotAnalysisExportInsertAnalysisNode(node.get()), 1);
        corners.push_back(node->head.object.id);
        // The entry in the outline has the node as its object and the area as its second owner.
        auto corner = New<dotAdPositionRecord>(corners.back());
        corner->head.kind = DOT_AD_OUTLINE_NODE;
        corner->head.owner2.id = id;
        ASSERT_EQ(DotAnalysisExportInsertAnalysisPosition(corner.get()), 1);
        EXPECT_EQ(DotAnalysisExportSelectAnalysisPosition(corner.get()), 1);
    }
    // The area is the second owner when its outline nodes are listed but the first when its edges
    // are, so the id changes its place between these calls.
    EXPECT_EQ(List(DOT_AD_OUTLINE_NODE, 0, id), corners);
    EXPECT_EQ(List(DOT_AD_OUTLINE_EDGE, id), (Ids_t{0, 1, 2, 3}));
    // Edges count from 0, and the last one closes the outline: it runs from corner 3 back to
    // corner 0.
    EXPECT_EQ(List(DOT_AD_EDGE_NODE, id, 3), (Ids_t{corners[3], corners[0]}));
    auto edge = New<dotAdEdgeRecord>(2);
    edge->head.kind = DOT_AD_OUTLINE_EDGE;
    edge->head.owner.id = id;
    edge->support.codes[4] = 1;
    ASSERT_EQ(DotAnalysisExportModifyAnalysisEdge(edge.get()), 1);
    // Cleared in the record only, so that the 1 expected below must have come from the model.
    edge->support.codes[4] = 0;
    ASSERT_EQ(DotAnalysisExportSelectAnalysisEdge(edge.get()), 1);
    EXPECT_EQ(edge->support.codes[4], 1);
    edge->head.object.id = 4;
    EXPECT_EQ(DotAnalysisExportModifyAnalysisEdge(edge.get()), 0) << "there are four";
    EXPECT_EQ(DotAnalysisExportDeleteAnalysisArea(area.get()), 1);
    EXPECT_EQ(List(DOT_AD_AREA), Ids_t());
}

TEST_F(AnalysisExports, MakeSectionsOfPieces) {
    auto material = New<dotAdMaterialRecord>();
    // Without a name there is no material to find. The record gets its identifier from the
    // selection by name, and the first piece then refers to that.
    EXPECT_EQ(DotAnalysisExportSelectAnalysisMaterial(material.get()), 0);
    dotWrite(material->name, "S235JR");
    ASSERT_EQ(DotAnalysisExportSelectAnalysisMaterial(material.get()), 1);
    EXPECT_EQ(material->type, 1);

    auto piece = New<dotAdSubSectionRecord>();
    piece->material = material->head.object;
    // The insertion accepts this count, and the point at index 98 has to come back unchanged.
    piece->pointCount = 1000;
    piece->points.Set(98, {1, 2, 3});
    for (int i = 0; i < 19; ++i) piece->values[i] = i;
    ASSERT_EQ(DotAnalysisExportInsertAnalysisSubSection(piece.get()), 1);
    // An unknown material is refused, while 0 stands for none and is accepted.
    piece->material.id = 12345;
    EXPECT_EQ(DotAnalysisExportInsertAnalysisSubSection(piece.get()), 0);
    piece->material.id = 0;
    ASSERT_EQ(DotAnalysisExportInsertAnalysisSubSection(piece.get()), 1);

    auto section = New<dotAdCrossSectionRecord>();
    dotWrite(section->name, "BOX");
    section->values[0] = 4000;
    // The pieces that were inserted before go to the section that is inserted next. They are
    // numbered 1 and 2 in it, so the refused one has left no gap.
    ASSERT_EQ(DotAnalysisExportInsertAnalysisCrossSection(section.get()), 1);
    const int id = section->head.object.id;
    EXPECT_EQ(List(DOT_AD_SUB_SECTION, id), (Ids_t{1, 2}));
    auto read = New<dotAdSubSectionRecord>(1);
    // The number of a piece counts only within its section, so the section has to be named as the
    // owner.
    read->head.owner.id = id;
    ASSERT_EQ(DotAnalysisExportSelectAnalysisSubSection(read.get()), 1);
    EXPECT_EQ(read->material.id, material->head.object.id);
    EXPECT_TRUE(std::ranges::equal(read->values, piece->values));
    EXPECT_EQ(read->points.Get(98), (Vector_c{1, 2, 3}));
    auto byId = New<dotAdCrossSectionRecord>(id);
    ASSERT_EQ(DotAnalysisExportSelectAnalysisCrossSection(byId.get()), 1);
    EXPECT_EQ(dotRead(byId->name), "BOX");
    EXPECT_EQ(byId->values[0], 4000);
    EXPECT_EQ(DotAnalysisExportDeleteAnalysisCrossSection(&byId->head), 1);
    // The second deletion finds nothing and reports 0.
    EXPECT_EQ(DotAnalysisExportDeleteAnalysisCrossSection(&byId->head), 0);
}

TEST_F(AnalysisExports, CombineLoadGroupsAndStoreDesignValues) {
    // The caller chooses the number of a combination, and the list shows it as 5.
    auto combination = New<dotAdLoadCombinationRecord>(5);
    dotWrite(combination->name, "ULS 5");
    combination->type = COMBINATION_ULS;
    combination->groupCount = 1;
    combination->groups[0] = List(DOT_AD_LOAD_GROUP).at(0);
    // The three lists of factors must each have as many entries as there are load groups, here
    // one.
    combination->reliability = combination->combination = combination->partialSafety = {1, 0, {1.5}};
    ASSERT_EQ(DotAnalysisExportInsertAnalysisLoadCombination(combination.get()), 1);
    EXPECT_EQ(List(DOT_AD_LOAD_COMBINATION), Ids_t{5});
    combination->combination.count = 2;
    EXPECT_EQ(DotAnalysisExportModifyAnalysisLoadCombination(combination.get()), 0) << "the counts differ";
    combination->combination.count = 1;
    // The counts agree again, so only the value differs from what was inserted. The product shows
    // that this list changed and the partial safety factor beside it did not.
    combination->combination.values[0] = 0.7;
    ASSERT_EQ(DotAnalysisExportModifyAnalysisLoadCombination(combination.get()), 1);
    auto read = New<dotAdLoadCombinationRecord>(5);
    ASSERT_EQ(DotAnalysisExportSelectAnalysisLoadCombination(read.get()), 1);
    EXPECT_EQ(read->combination.values[0] * read->partialSafety.values[0], 0.7 * 1.5);
    // Changing never inserts: number 6 doesn't exist and is refused.
    read->head.object.id = 6;
    EXPECT_EQ(DotAnalysisExportModifyAnalysisLoadCombination(read.get()), 0) << "there is no such combination";
    EXPECT_EQ(DotAnalysisExportDeleteAnalysisLoadCombination(combination.get()), 1);

    // The last two arguments are the kind of owner and the material class. The same pair goes into
    // the record below to reach one parameter of this list.
    const Ids_t parameters = List(DOT_AD_DESIGN_PARAMETER, 0, 0, 1, 1);
    EXPECT_EQ(parameters, (Ids_t{1, 2, 3}));
    auto parameter = New<dotAdDesignParameterRecord>(2);
    parameter->materialClass = 1;
    parameter->head.owner2Kind = 1;
    ASSERT_EQ(DotAnalysisExportSelectAnalysisDesignParameter(parameter.get()), 1);
    EXPECT_EQ(std::pair(dotRead(parameter->text), parameter->value), std::pair(std::string("albl_Buckling_length_y"), 0.0));
    // Taken before the change, to show that setting a parameter leaves the factors kept beside it
    // alone.
    const DesignFactors_t factors = dotAdGetAnalysisModel("Hall")->GetDesignFactors(1);
    parameter->value = 1.8;
    ASSERT_EQ(DotAnalysisExportModifyAnalysisDesignParameter(parameter.get()), 1);
    EXPECT_EQ(dotAdGetAnalysisModel("Hall")->GetDesignFactors(1), factors) << "the partial factors stay";
    const int member = List(DOT_AD_MEMBER).at(0);
    // Now the parameter is asked for one member, which has no value yet and so gets the 1.8 that
    // was set for the code.
    parameter->head.owner2 = {member, 0, {}};
    parameter->head.owner2Kind = 6;
    ASSERT_EQ(DotAnalysisExportSelectAnalysisDesignParameter(parameter.get()), 1);
    EXPECT_EQ(parameter->value, 1.8) << "that of the code";
    parameter->head.ownerKind = 3;
    parameter->value = 2.5;
    ASSERT_EQ(DotAnalysisExportModifyAnalysisDesignParameter(parameter.get()), 1);
    // Only the parameter that was set for this member is listed, not all three of the code.
    EXPECT_EQ(List(DOT_AD_DESIGN_PARAMETER, 0, member, 6), Ids_t{2});
    ASSERT_EQ(DotAnalysisExportSelectAnalysisDesignParameter(parameter.get()), 1);
    EXPECT_EQ(parameter->value, 2.5);
    EXPECT_EQ(DotAnalysisExportSelectAnalysisDesignParameterMulti(parameter.get()), 0);
}
