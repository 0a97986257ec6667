#pragma once

// What the template engine keeps between reports and drawings.

int tplReleaseTemplateBitmaps();  // 1
void ReleaseContentAttributes();  // the attribute lists of content types; they may differ in the next model
