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
    {"type": "line", "x": 34, "y": 0, "x2": 34, "y2": 6, "colour": 153},
    {"type": "line", "x": 63, "y": 0, "x2": 63, "y2": 6, "colour": 153},
    {"type": "line", "x": 87, "y": 0, "x2": 87, "y2": 6, "colour": 153},
    {"type": "line", "x": 112, "y": 0, "x2": 112, "y2": 6, "colour": 153},
    {"type": "text", "text": "Part", "x": 1, "y": 1.75, "width": 22, "size": 2.5, "colour": 155},
    {"type": "text", "text": "No.", "x": 25, "y": 1.75, "width": 8, "size": 2.5, "colour": 155},
    {"type": "text", "text": "Profile", "x": 35, "y": 1.75, "width": 27, "size": 2.5, "colour": 155},
    {"type": "text", "text": "Length", "x": 64, "y": 1.75, "width": 22, "size": 2.5, "colour": 155},
    {"type": "text", "text": "Material", "x": 88, "y": 1.75, "width": 23, "size": 2.5, "colour": 155},
    {"type": "text", "text": "Weight", "x": 113, "y": 1.75, "width": 18, "size": 2.5, "colour": 155}
  ]},
  "rows": [{"content": "PART", "height": 6, "sort": ["PART_POS"], "combine": true, "elements": [
    {"type": "rectangle", "x": 0, "y": 0, "width": 132, "height": 6, "colour": 153},
    {"type": "line", "x": 24, "y": 0, "x2": 24, "y2": 6, "colour": 153},
    {"type": "line", "x": 34, "y": 0, "x2": 34, "y2": 6, "colour": 153},
    {"type": "line", "x": 63, "y": 0, "x2": 63, "y2": 6, "colour": 153},
    {"type": "line", "x": 87, "y": 0, "x2": 87, "y2": 6, "colour": 153},
    {"type": "line", "x": 112, "y": 0, "x2": 112, "y2": 6, "colour": 153},
    {"type": "value", "value": "PART_POS", "x": 1, "y": 1.75, "width": 22, "size": 2.5, "colour": 155},
    {"type": "value", "value": "NUMBER", "x": 25, "y": 1.75, "width": 8, "size": 2.5, "colour": 155, "align": "right"},
    {"type": "value", "value": "PROFILE", "x": 35, "y": 1.75, "width": 27, "size": 2.5, "colour": 155},
    {"type": "value", "value": "LENGTH", "x": 64, "y": 1.75, "width": 22, "size": 2.5, "colour": 155, "quantity": "Length", "unit": "mm|ft-frac", "decimals": 0, "align": "right"},
    {"type": "value", "value": "MATERIAL", "x": 88, "y": 1.75, "width": 23, "size": 2.5, "colour": 155},
    {"type": "value", "value": "WEIGHT * NUMBER", "x": 113, "y": 1.75, "width": 18, "size": 2.5, "colour": 155, "quantity": "Weight", "unit": "kg|lbf", "decimals": 1, "align": "right"}
  ]}]
}
