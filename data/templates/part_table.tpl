{
  "template": 3.0,
  "kind": "graphic",
  "width": 132,
  "reportHeader": {"height": 8, "elements": [
    {"type": "text", "text": "PARTS", "x": 1, "y": 2, "width": 130, "size": 3.5, "colour": 155}
  ]},
  "pageHeader": {"height": 6, "elements": [
    {"type": "rectangle", "x": 0, "y": 0, "width": 132, "height": 6, "colour": 153},
    {"type": "line", "x": 24, "y": 0, "x2": 24, "y2": 6, "colour": 153},
    {"type": "line", "x": 33, "y": 0, "x2": 33, "y2": 6, "colour": 153},
    {"type": "line", "x": 67, "y": 0, "x2": 67, "y2": 6, "colour": 153},
    {"type": "line", "x": 92, "y": 0, "x2": 92, "y2": 6, "colour": 153},
    {"type": "line", "x": 113, "y": 0, "x2": 113, "y2": 6, "colour": 153},
    {"type": "text", "text": "Part", "x": 1, "y": 1.75, "width": 22, "size": 2.5, "colour": 155},
    {"type": "text", "text": "No.", "x": 25, "y": 1.75, "width": 7, "size": 2.5, "colour": 155},
    {"type": "text", "text": "Profile", "x": 34, "y": 1.75, "width": 32, "size": 2.5, "colour": 155},
    {"type": "text", "text": "Length", "x": 68, "y": 1.75, "width": 23, "size": 2.5, "colour": 155},
    {"type": "text", "text": "Material", "x": 93, "y": 1.75, "width": 19, "size": 2.5, "colour": 155},
    {"type": "value", "value": "if ADVANCED_OPTION.QZ_IMPERIAL == \"TRUE\" then \"Weight lb\" else \"Weight kg\"", "x": 114, "y": 1.75, "width": 17, "size": 2.5, "colour": 155}
  ]},
  "rows": [{"content": "PART", "height": 6, "sort": ["-SIMILAR_TO_MAIN_PART", "PART_POS"], "combine": true, "elements": [
    {"type": "rectangle", "x": 0, "y": 0, "width": 132, "height": 6, "colour": 153},
    {"type": "line", "x": 24, "y": 0, "x2": 24, "y2": 6, "colour": 153},
    {"type": "line", "x": 33, "y": 0, "x2": 33, "y2": 6, "colour": 153},
    {"type": "line", "x": 67, "y": 0, "x2": 67, "y2": 6, "colour": 153},
    {"type": "line", "x": 92, "y": 0, "x2": 92, "y2": 6, "colour": 153},
    {"type": "line", "x": 113, "y": 0, "x2": 113, "y2": 6, "colour": 153},
    {"type": "value", "value": "PART_POS", "x": 1, "y": 1.75, "width": 22, "size": 2.5, "colour": 155},
    {"type": "value", "value": "NUMBER", "x": 25, "y": 1.75, "width": 7, "size": 2.5, "colour": 155, "align": "right"},
    {"type": "value", "value": "PROFILE", "x": 34, "y": 1.75, "width": 32, "size": 2.5, "colour": 155},
    {"type": "value", "value": "LENGTH", "x": 68, "y": 1.75, "width": 23, "size": 2.5, "colour": 155, "quantity": "Length", "unit": "mm|ft-frac", "decimals": 0, "align": "right"},
    {"type": "value", "value": "MATERIAL", "x": 93, "y": 1.75, "width": 19, "size": 2.5, "colour": 155},
    {"type": "value", "value": "WEIGHT * NUMBER", "x": 114, "y": 1.75, "width": 17, "size": 2.5, "colour": 155, "quantity": "Weight", "unit": "kg|lbf", "decimals": 1, "align": "right"}
  ]}]
}
