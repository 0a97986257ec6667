{
  "template": 3.0,
  "kind": "graphic",
  "width": 154,
  "needsRows": true,
  "reportHeader": {"height": 8, "elements": [
    {"type": "text", "text": "SURFACE TREATMENTS", "x": 1, "y": 2, "width": 152, "size": 3.5, "colour": 155}
  ]},
  "pageHeader": {"height": 6, "elements": [
    {"type": "rectangle", "x": 0, "y": 0, "width": 154, "height": 6, "colour": 153},
    {"type": "line", "x": 38, "y": 0, "x2": 38, "y2": 6, "colour": 153},
    {"type": "line", "x": 52, "y": 0, "x2": 52, "y2": 6, "colour": 153},
    {"type": "line", "x": 81, "y": 0, "x2": 81, "y2": 6, "colour": 153},
    {"type": "line", "x": 90, "y": 0, "x2": 90, "y2": 6, "colour": 153},
    {"type": "line", "x": 114, "y": 0, "x2": 114, "y2": 6, "colour": 153},
    {"type": "line", "x": 135, "y": 0, "x2": 135, "y2": 6, "colour": 153},
    {"type": "text", "text": "Treatment", "x": 1, "y": 1.75, "width": 36, "size": 2.5, "colour": 155},
    {"type": "text", "text": "Code", "x": 39, "y": 1.75, "width": 12, "size": 2.5, "colour": 155},
    {"type": "text", "text": "Kind", "x": 53, "y": 1.75, "width": 27, "size": 2.5, "colour": 155},
    {"type": "text", "text": "No.", "x": 82, "y": 1.75, "width": 7, "size": 2.5, "colour": 155},
    {"type": "text", "text": "Material", "x": 91, "y": 1.75, "width": 22, "size": 2.5, "colour": 155},
    {"type": "text", "text": "Thickness", "x": 115, "y": 1.75, "width": 19, "size": 2.5, "colour": 155},
    {"type": "value", "value": "if ADVANCED_OPTION.QZ_IMPERIAL == \"TRUE\" then \"Area ft2\" else \"Area m2\"", "x": 136, "y": 1.75, "width": 17, "size": 2.5, "colour": 155}
  ]},
  "rows": [{"content": "SURFACING", "height": 6, "sort": ["SURFACING_NAME", "CODE", "MATERIAL", "THICKNESS"], "combine": true, "elements": [
    {"type": "rectangle", "x": 0, "y": 0, "width": 154, "height": 6, "colour": 153},
    {"type": "line", "x": 38, "y": 0, "x2": 38, "y2": 6, "colour": 153},
    {"type": "line", "x": 52, "y": 0, "x2": 52, "y2": 6, "colour": 153},
    {"type": "line", "x": 81, "y": 0, "x2": 81, "y2": 6, "colour": 153},
    {"type": "line", "x": 90, "y": 0, "x2": 90, "y2": 6, "colour": 153},
    {"type": "line", "x": 114, "y": 0, "x2": 114, "y2": 6, "colour": 153},
    {"type": "line", "x": 135, "y": 0, "x2": 135, "y2": 6, "colour": 153},
    {"type": "value", "value": "SURFACING_NAME", "x": 1, "y": 1.75, "width": 36, "size": 2.5, "colour": 155},
    {"type": "value", "value": "CODE", "x": 39, "y": 1.75, "width": 12, "size": 2.5, "colour": 155},
    {"type": "value", "value": "TYPE", "x": 53, "y": 1.75, "width": 27, "size": 2.5, "colour": 155},
    {"type": "value", "value": "COPIES", "x": 82, "y": 1.75, "width": 7, "size": 2.5, "colour": 155, "align": "right"},
    {"type": "value", "value": "MATERIAL", "x": 91, "y": 1.75, "width": 22, "size": 2.5, "colour": 155},
    {"type": "value", "value": "THICKNESS", "x": 115, "y": 1.75, "width": 19, "size": 2.5, "colour": 155, "quantity": "Length", "unit": "mm|inch-frac", "decimals": 1, "align": "right"},
    {"type": "value", "value": "AREA * COPIES", "x": 136, "y": 1.75, "width": 17, "size": 2.5, "colour": 155, "quantity": "Area", "unit": "m2|sq.ft", "decimals": 2, "align": "right"}
  ]}]
}
