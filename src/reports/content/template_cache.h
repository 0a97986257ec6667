#pragma once

// What the template engine keeps between reports and drawings.

int tplReleaseTemplateBitmaps();  // 1
