{
  "template": 3.0,
  "kind": "graphic",
  "width": 122,
  "reportHeader": {"height": 8, "elements": [
    {"type": "text", "text": "REINFORCEMENT", "x": 1, "y": 2, "width": 120, "size": 3.5, "colour": 155}
  ]},
  "pageHeader": {"height": 6, "elements": [
    {"type": "rectangle", "x": 0, "y": 0, "width": 122, "height": 6, "colour": 153},
    {"type": "line", "x": 20, "y": 0, "x2": 20, "y2": 6, "colour": 153},
    {"type": "line", "x": 32, "y": 0, "x2": 32, "y2": 6, "colour": 153},
    {"type": "line", "x": 47, "y": 0, "x2": 47, "y2": 6, "colour": 153},
    {"type": "line", "x": 67, "y": 0, "x2": 67, "y2": 6, "colour": 153},
    {"type": "line", "x": 81, "y": 0, "x2": 81, "y2": 6, "colour": 153},
    {"type": "line", "x": 102, "y": 0, "x2": 102, "y2": 6, "colour": 153},
    {"type": "text", "text": "Mark", "x": 1, "y": 1.75, "width": 18, "size": 2.5, "colour": 155},
    {"type": "text", "text": "No.", "x": 21, "y": 1.75, "width": 10, "size": 2.5, "colour": 155},
    {"type": "text", "text": "Size", "x": 33, "y": 1.75, "width": 13, "size": 2.5, "colour": 155},
    {"type": "text", "text": "Grade", "x": 48, "y": 1.75, "width": 18, "size": 2.5, "colour": 155},
    {"type": "text", "text": "Shape", "x": 68, "y": 1.75, "width": 12, "size": 2.5, "colour": 155},
    {"type": "text", "text": "Length", "x": 82, "y": 1.75, "width": 19, "size": 2.5, "colour": 155},
    {"type": "text", "text": "Weight", "x": 103, "y": 1.75, "width": 18, "size": 2.5, "colour": 155}
  ]},
  "rows": [{"content": "REBAR", "height": 6, "sort": ["REBAR_POS"], "combine": true, "elements": [
    {"type": "rectangle", "x": 0, "y": 0, "width": 122, "height": 6, "colour": 153},
    {"type": "line", "x": 20, "y": 0, "x2": 20, "y2": 6, "colour": 153},
    {"type": "line", "x": 32, "y": 0, "x2": 32, "y2": 6, "colour": 153},
    {"type": "line", "x": 47, "y": 0, "x2": 47, "y2": 6, "colour": 153},
    {"type": "line", "x": 67, "y": 0, "x2": 67, "y2": 6, "colour": 153},
    {"type": "line", "x": 81, "y": 0, "x2": 81, "y2": 6, "colour": 153},
    {"type": "line", "x": 102, "y": 0, "x2": 102, "y2": 6, "colour": 153},
    {"type": "value", "value": "REBAR_POS", "x": 1, "y": 1.75, "width": 18, "size": 2.5, "colour": 155},
    {"type": "value", "value": "NUMBER", "x": 21, "y": 1.75, "width": 10, "size": 2.5, "colour": 155, "align": "right"},
    {"type": "value", "value": "SIZE", "x": 33, "y": 1.75, "width": 13, "size": 2.5, "colour": 155},
    {"type": "value", "value": "GRADE", "x": 48, "y": 1.75, "width": 18, "size": 2.5, "colour": 155},
    {"type": "value", "value": "SHAPE", "x": 68, "y": 1.75, "width": 12, "size": 2.5, "colour": 155},
    {"type": "value", "value": "LENGTH", "x": 82, "y": 1.75, "width": 19, "size": 2.5, "colour": 155, "quantity": "Length", "unit": "mm|ft-frac", "decimals": 0, "align": "right"},
    {"type": "value", "value": "WEIGHT * NUMBER", "x": 103, "y": 1.75, "width": 18, "size": 2.5, "colour": 155, "quantity": "Weight", "unit": "kg|lbf", "decimals": 1, "align": "right"}
  ]},
    {"content": "MESH", "height": 6, "sort": ["MESH_POS"], "combine": true, "elements": [
    {"type": "rectangle", "x": 0, "y": 0, "width": 122, "height": 6, "colour": 153},
    {"type": "line", "x": 20, "y": 0, "x2": 20, "y2": 6, "colour": 153},
    {"type": "line", "x": 32, "y": 0, "x2": 32, "y2": 6, "colour": 153},
    {"type": "line", "x": 47, "y": 0, "x2": 47, "y2": 6, "colour": 153},
    {"type": "line", "x": 67, "y": 0, "x2": 67, "y2": 6, "colour": 153},
    {"type": "line", "x": 81, "y": 0, "x2": 81, "y2": 6, "colour": 153},
    {"type": "line", "x": 102, "y": 0, "x2": 102, "y2": 6, "colour": 153},
    {"type": "value", "value": "MESH_POS", "x": 1, "y": 1.75, "width": 18, "size": 2.5, "colour": 155},
    {"type": "value", "value": "NUMBER", "x": 21, "y": 1.75, "width": 10, "size": 2.5, "colour": 155, "align": "right"},
    {"type": "value", "value": "CATALOG_NAME", "x": 33, "y": 1.75, "width": 13, "size": 2.5, "colour": 155},
    {"type": "value", "value": "GRADE", "x": 48, "y": 1.75, "width": 18, "size": 2.5, "colour": 155},
    {"type": "value", "value": "LENGTH", "x": 82, "y": 1.75, "width": 19, "size": 2.5, "colour": 155, "quantity": "Length", "unit": "mm|ft-frac", "decimals": 0, "align": "right"},
    {"type": "value", "value": "WEIGHT * NUMBER", "x": 103, "y": 1.75, "width": 18, "size": 2.5, "colour": 155, "quantity": "Weight", "unit": "kg|lbf", "decimals": 1, "align": "right"}
  ]}]
}
