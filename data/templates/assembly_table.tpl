{
  "template": 3.0,
  "kind": "graphic",
  "width": 127,
  "reportHeader": {"height": 8, "elements": [
    {"type": "text", "text": "ASSEMBLIES", "x": 1, "y": 2, "width": 125, "size": 3.5, "colour": 155}
  ]},
  "pageHeader": {"height": 6, "elements": [
    {"type": "rectangle", "x": 0, "y": 0, "width": 127, "height": 6, "colour": 153},
    {"type": "line", "x": 25, "y": 0, "x2": 25, "y2": 6, "colour": 153},
    {"type": "line", "x": 37, "y": 0, "x2": 37, "y2": 6, "colour": 153},
    {"type": "line", "x": 78, "y": 0, "x2": 78, "y2": 6, "colour": 153},
    {"type": "line", "x": 102, "y": 0, "x2": 102, "y2": 6, "colour": 153},
    {"type": "text", "text": "Assembly", "x": 1, "y": 1.75, "width": 23, "size": 2.5, "colour": 155},
    {"type": "text", "text": "No.", "x": 26, "y": 1.75, "width": 10, "size": 2.5, "colour": 155},
    {"type": "text", "text": "Main part", "x": 38, "y": 1.75, "width": 39, "size": 2.5, "colour": 155},
    {"type": "text", "text": "Length", "x": 79, "y": 1.75, "width": 22, "size": 2.5, "colour": 155},
    {"type": "text", "text": "Weight", "x": 103, "y": 1.75, "width": 23, "size": 2.5, "colour": 155}
  ]},
  "rows": [{"content": "ASSEMBLY", "height": 6, "sort": ["ASSEMBLY_POS"], "combine": true, "elements": [
    {"type": "rectangle", "x": 0, "y": 0, "width": 127, "height": 6, "colour": 153},
    {"type": "line", "x": 25, "y": 0, "x2": 25, "y2": 6, "colour": 153},
    {"type": "line", "x": 37, "y": 0, "x2": 37, "y2": 6, "colour": 153},
    {"type": "line", "x": 78, "y": 0, "x2": 78, "y2": 6, "colour": 153},
    {"type": "line", "x": 102, "y": 0, "x2": 102, "y2": 6, "colour": 153},
    {"type": "value", "value": "ASSEMBLY_POS", "x": 1, "y": 1.75, "width": 23, "size": 2.5, "colour": 155},
    {"type": "value", "value": "NUMBER", "x": 26, "y": 1.75, "width": 10, "size": 2.5, "colour": 155, "align": "right"},
    {"type": "value", "value": "MAINPART.PROFILE", "x": 38, "y": 1.75, "width": 39, "size": 2.5, "colour": 155},
    {"type": "value", "value": "LENGTH", "x": 79, "y": 1.75, "width": 22, "size": 2.5, "colour": 155, "quantity": "Length", "unit": "mm|ft-frac", "decimals": 0, "align": "right"},
    {"type": "value", "value": "WEIGHT * NUMBER", "x": 103, "y": 1.75, "width": 23, "size": 2.5, "colour": 155, "quantity": "Weight", "unit": "kg|lbf", "decimals": 1, "align": "right"}
  ]}]
}
