{
  "template": 3.0,
  "kind": "graphic",
  "width": 124,
  "reportHeader": {"height": 8, "elements": [
    {"type": "text", "text": "REVISIONS", "x": 1, "y": 2, "width": 122, "size": 3.5, "colour": 155}
  ]},
  "pageHeader": {"height": 6, "elements": [
    {"type": "rectangle", "x": 0, "y": 0, "width": 124, "height": 6, "colour": 153},
    {"type": "line", "x": 12, "y": 0, "x2": 12, "y2": 6, "colour": 153},
    {"type": "line", "x": 36, "y": 0, "x2": 36, "y2": 6, "colour": 153},
    {"type": "line", "x": 104, "y": 0, "x2": 104, "y2": 6, "colour": 153},
    {"type": "text", "text": "Rev.", "x": 1, "y": 1.75, "width": 10, "size": 2.5, "colour": 155},
    {"type": "text", "text": "Date", "x": 13, "y": 1.75, "width": 22, "size": 2.5, "colour": 155},
    {"type": "text", "text": "Description", "x": 37, "y": 1.75, "width": 66, "size": 2.5, "colour": 155},
    {"type": "text", "text": "By", "x": 105, "y": 1.75, "width": 18, "size": 2.5, "colour": 155}
  ]},
  "rows": [{"content": "REVISION", "height": 6, "sort": ["-NUMBER"], "elements": [
    {"type": "rectangle", "x": 0, "y": 0, "width": 124, "height": 6, "colour": 153},
    {"type": "line", "x": 12, "y": 0, "x2": 12, "y2": 6, "colour": 153},
    {"type": "line", "x": 36, "y": 0, "x2": 36, "y2": 6, "colour": 153},
    {"type": "line", "x": 104, "y": 0, "x2": 104, "y2": 6, "colour": 153},
    {"type": "value", "value": "if MARK == \"\" then NUMBER else MARK", "x": 1, "y": 1.75, "width": 10, "size": 2.5, "colour": 155},
    {"type": "value", "value": "DATE_CREATE", "quantity": "Date", "align": "left", "x": 13, "y": 1.75, "width": 22, "size": 2.5, "colour": 155},
    {"type": "value", "value": "DESCRIPTION", "lines": 2, "x": 37, "y": 1.75, "width": 66, "size": 2.5, "colour": 155},
    {"type": "value", "value": "CREATED_BY", "x": 105, "y": 1.75, "width": 18, "size": 2.5, "colour": 155}
  ]}]
}
