/*
 * Makes one free function for each listed operation of the object creator, all from the same
 * macro. A call looks up the creator, checks that there is one and passes the arguments on, so
 * callers need not hold the creator or test it. The macro is removed again at the end, so it does
 * not reach the files that include this one.
 */
#pragma once

// The object creator of the model library, by the numbers that some code knows it under. New code asks the creator by name.

#include <utility>

#include "corpa/objects/co_creator.h"
#include "fundora/log.h"

// The return type is taken from the operation itself, so a change there needs no change here.
// Without a creator the assertion reports it and the caller gets an empty result: null for a
// pointer, 0 for a number, nothing for void. An operation that returns a reference cannot be
// listed, since Result_t() would not compile.
#define CO_CREATOR_CALL(function, operation)                                                                               \
    template <class... Arguments_t>                                                                                        \
    auto function(Arguments_t&&... arguments)->decltype(std::declval<model::ModelCoCreator_i>().operation(arguments...)) { \
        model::ModelCoCreator_i* creator = model::GetCoCreatorInterface();                                                 \
        using Result_t = decltype(creator->operation(arguments...));                                                       \
        if (!qzAssert(creator, "Model co CreatorInterface not found.")) return Result_t();                                 \
        return creator->operation(std::forward<Arguments_t>(arguments)...);                                                \
    }

// The number is the place in this list, but it is written out in the name, so inserting a line
// does not renumber the others. Places 19, 32, 34, 36 and 37 have names in words instead.
CO_CREATOR_CALL(coCreatorCall01, CreateTypeServer)
CO_CREATOR_CALL(coCreatorCall02, OpenGrid)
CO_CREATOR_CALL(coCreatorCall03, CreateGrid)
CO_CREATOR_CALL(coCreatorCall04, CreateAnalysisNode)
CO_CREATOR_CALL(coCreatorCall05, CreateAnalysisNodeLink)
CO_CREATOR_CALL(coCreatorCall06, CreateAnalysisPart)
CO_CREATOR_CALL(coCreatorCall07, OpenObject)
CO_CREATOR_CALL(coCreatorCall08, CreateBoltGroup)
CO_CREATOR_CALL(coCreatorCall09, CreateChamfer)
CO_CREATOR_CALL(coCreatorCall10, OpenChamfer)
CO_CREATOR_CALL(coCreatorCall11, CreateConstructionCircle)
CO_CREATOR_CALL(coCreatorCall12, OpenConstructionCircle)
CO_CREATOR_CALL(coCreatorCall13, CreateConstructionLine)
CO_CREATOR_CALL(coCreatorCall14, OpenConstructionLine)
CO_CREATOR_CALL(coCreatorCall15, CreateDistanceCreator)
CO_CREATOR_CALL(coCreatorCall16, OpenDistance)
CO_CREATOR_CALL(coCreatorCall17, CreateHierarchicObject)
CO_CREATOR_CALL(coCreatorCall18, OpenHierarchicObject)
CO_CREATOR_CALL(coCreateByTypeId, CreateByTypeId)
CO_CREATOR_CALL(coCreatorCall20, CreateLoad)
CO_CREATOR_CALL(coCreatorCall21, OpenParameter)
CO_CREATOR_CALL(coCreatorCall22, OpenPlane)
CO_CREATOR_CALL(coCreatorCall23, CreateSketchCreator)
CO_CREATOR_CALL(coCreatorCall24, CreateRebarGroup)
CO_CREATOR_CALL(coCreatorCall25, CreateRebarMesh)
CO_CREATOR_CALL(coCreatorCall26, OpenRebarMesh)
CO_CREATOR_CALL(coCreatorCall27, CreateRebarSplice)
CO_CREATOR_CALL(coCreatorCall28, OpenRebarSplice)
CO_CREATOR_CALL(coCreatorCall29, OpenRebar)
CO_CREATOR_CALL(coCreatorCall30, CreateRebarStrand)
CO_CREATOR_CALL(coCreatorCall31, CreateSingleRebar)
CO_CREATOR_CALL(coCreateFromObject, CreateFromObject)
CO_CREATOR_CALL(coCreatorCall33, CreateLibraryPart)
CO_CREATOR_CALL(coCreateFromValue, CreateByName)
CO_CREATOR_CALL(coCreatorCall35, CreateObjectEnumerator)
CO_CREATOR_CALL(coCreateWithMode, CreateWithMode)
CO_CREATOR_CALL(coDeleteObject, DeleteObject)
CO_CREATOR_CALL(coCreatorCall38, OpenPourObject)
CO_CREATOR_CALL(coCreatorCall39, CreatePourBreak)
CO_CREATOR_CALL(coCreatorCall40, OpenPourBreak)

#undef CO_CREATOR_CALL
