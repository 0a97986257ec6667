/*
 * Tells a visitor the fields of each record that the analysis library keeps, by reference and
 * under their names. Plain values go through VISIT_FIELDS. Identifiers of other records go through
 * Ref and Refs, directions and points through calls of their own, so that a visitor can tell them
 * from mere numbers. Records that hold others pass them on as one field, and those have a Visit
 * themselves. A field that is missing from its list reaches no visitor, so a new one has to be
 * added to the struct and here.
 */
#include "calvix/records.h"

#include "corpa/store/field_names.h"

using model::store::FieldVisitor_i;

void AnalysisLabel_c::Visit(FieldVisitor_i& v) { VISIT_FIELDS(v, text, number); }
void Restraint_s::Visit(FieldVisitor_i& v) { VISIT_FIELDS(v, code, spring); }
void DesignFactor_s::Visit(FieldVisitor_i& v) { VISIT_FIELDS(v, id, text, optionKey, kind, value); }
void Modal_s::Visit(FieldVisitor_i& v) { VISIT_FIELDS(v, model, count, maxFrequency, selfWeightMass, groups, factors, directions); }
void Seismic_s::Visit(FieldVisitor_i& v) { VISIT_FIELDS(v, values, selfWeightMass, groups, factors); }
void Spectrum_s::Visit(FieldVisitor_i& v) {
    VISIT_FIELDS(v, values, periods, spectrum, modalRatios, points, ratiosX, ratiosY, ratiosZ, dampingB, dampingA, dampingKind);
}
void OutputSetting_s::Visit(FieldVisitor_i& v) { VISIT_FIELDS(v, on, text); }
void ConnectivityRule_s::Visit(FieldVisitor_i& v) { VISIT_FIELDS(v, group1, group2, status, distance, linkage1, linkage2); }
void PriorityRule_s::Visit(FieldVisitor_i& v) { VISIT_FIELDS(v, group, priority, keepAxis, mergeDistance, exactConnectivity); }
// The two parts are identifiers of records, so they are told as references and not among the plain
// numbers after them.
void PartConnection_s::Visit(FieldVisitor_i& v) {
    v.Ref("a", a);
    v.Ref("b", b);
    VISIT_FIELDS(v, status, linkageA, linkageB, added);
}
void CombinationEntry_s::Visit(FieldVisitor_i& v) {
    v.Ref("group", group);
    VISIT_FIELDS(v, a, b, c);
}
void db_design_method_s::Visit(FieldVisitor_i& v) { VISIT_FIELDS(v, method, code, factors, parameters); }

void db_analysis_model_s::Visit(FieldVisitor_i& v) {
    // Lists of identifiers, each of which points at another record, while the settings below hold
    // their values themselves.
    v.Refs("parts", parts);
    v.Refs("loads", loads);
    VISIT_FIELDS(v, name, folder, defaults, creationMethod, modelFilter, modelMerge, physicalFrozen, secondaryAutodetect, secondaryFilter,
                 secondaryKeepAxis, curvedMode, twinProfiles, engine, analysisMethod, iterationCount, iterationAccuracy,
                 nodeConstructionByJoint, nodeConstructionByAutoJoint, nodeConstructionMethod, memberAxisLocation, releaseMethod,
                 releaseByJoint, releaseByAutoJoint, resultsFrozen, transferValue, integerSetting, doubleSetting1, doubleSetting2,
                 loadModellingCode, design, job, decimalMark, modal, seismic, spectrum, output, connectivityRules, priorityRules,
                 connections, exactConnectivity, rigidLinkLimit, mergeDistance, codedTexts, currentLoadGroup, currentCombination,
                 calculated);
}

// `number` is what callers know the combination by and no reference to a record, so it goes with
// the plain fields; analysisModel is one.
void db_load_combination_s::Visit(FieldVisitor_i& v) {
    v.Ref("analysisModel", analysisModel);
    VISIT_FIELDS(v, number, kind, name, entries, source);
}

// `parts` are sub-sections held by value here, unlike the `parts` of the model and of node links,
// which are identifiers.
void db_analysis_section_s::Visit(FieldVisitor_i& v) { VISIT_FIELDS(v, name, values, flag, parts); }
void vamSubSection_t::Visit(FieldVisitor_i& v) { VISIT_FIELDS(v, name, material, outline, kind, flag, values); }

void db_composite_s::Visit(FieldVisitor_i& v) {
    VISIT_FIELDS(v, on, kind, material, slabThickness, leftMode, leftWidth, rightMode, rightWidth, divisor);
}
void db_axis_modifier_s::Visit(FieldVisitor_i& v) { VISIT_FIELDS(v, code, coordinate); }
// Told in the order of the struct, so offsetType goes alone through Field, between the direction z
// and the direction offset.
void db_end_condition_s::Visit(FieldVisitor_i& v) {
    VISIT_FIELDS(v, kind, connection, support);
    v.Direction("x", x);
    v.Direction("y", y);
    v.Direction("z", z);
    v.Field("offsetType", offsetType);
    v.Direction("offset", offset);
}
void db_member_release_s::Visit(FieldVisitor_i& v) { VISIT_FIELDS(v, segment, place, end, release); }
void db_analysis_offset_s::Visit(FieldVisitor_i& v) {
    VISIT_FIELDS(v, i, j, type);
    v.Direction("a", a);
    v.Direction("b", b);
    VISIT_FIELDS(v, hasSupport, support);
}

void db_analysis_part_s::Visit(FieldVisitor_i& v) {
    // The fields of the base are not in the lists below, so without this call the visitor would
    // miss them. The node and the node link do the same.
    db_object_s::Visit(v);
    v.Ref("analysisModel", analysisModel);
    v.Ref("part", part);
    v.Direction("primaryAxis", primaryAxis);
    // Places in space, which a visitor may have to treat otherwise than primaryAxis and ownUp,
    // which are mere directions.
    v.Points("points", points);
    v.Points("ownBars", ownBars);
    v.Points("frozenAxis", frozenAxis);
    v.Direction("ownUp", ownUp);
    VISIT_FIELDS(v, analysisType, analysisClass, builtUpMode, designGroup, composite, loadSpanning, selfWeight, loadGeneration,
                 loadPartNames, loadPartNamesOn, fixedSupports, memberAxis, axisModifiers, axisOffset, keepAxis, longitudinalOffset, start,
                 end, curvedMode, splitCount, splitDistances, barStart, memberStart, areaStart, elementType, elementSizes, rotationXY,
                 simpleArea, holeLimit, diaphragmFilter, connectivityTolerance, profile, profile2, material, text, valueB, valueC, valueD,
                 vectorA, vectorB, designValues, barNodes, areaNodes, areaEdges, ownAreas, longitudinalMode, innerReleases,
                 elementSizeAtHoles, physicalFrozen, isOnGround);
}

void db_analysis_node_s::Visit(FieldVisitor_i& v) {
    db_object_s::Visit(v);
    v.Ref("analysisModel", analysisModel);
    v.Point("position", position);
    // Empty or three points, told as a list of points, while the position is a single one.
    v.Points("frame", frame);
    v.Refs("merged", merged);
    VISIT_FIELDS(v, nodeLabel, support, user, supported);
}

void db_analysis_nodelink_s::Visit(FieldVisitor_i& v) {
    db_object_s::Visit(v);
    v.Ref("analysisModel", analysisModel);
    // Both ends and the list of parts are identifiers, and localY is a direction; what was set by
    // hand follows as plain fields.
    v.Ref("a", a);
    v.Ref("b", b);
    v.Refs("parts", parts);
    v.Direction("localY", localY);
    v.Points("frame", frame);
    VISIT_FIELDS(v, releaseA, releaseB, user, hasReleases);
}
