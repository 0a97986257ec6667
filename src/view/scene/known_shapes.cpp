/*
 * Lets a part take over a shape its layer already knows, making the part if needed; after a false
 * answer the caller builds it and then names its shape for later ones.
 */
#include "view/scene/known_shapes.h"

#include "view/kit/dzx_objects.h"
#include "view/scene/scene_tables.h"

bool glTakeOverShape(glObject_t& object, glPart_t name, const DxShape_s& shape) {
    const glCompiledPart_t* part = glEnsurePart(object, name);
    return part && !dzx_layertakeovershape(object.GlWorld, part->layer->GlLayer, part->GlId, shape);
}

void glNameShape(const glObject_t& object, glPart_t name, const DxShape_s& shape) {
    if (const glCompiledPart_t* part = glFindPart(object, name))
        dzx_layernameshape(object.GlWorld, part->layer->GlLayer, part->GlId, shape);
}
