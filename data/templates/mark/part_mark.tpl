{
  "template": 3.0,
  "kind": "graphic",
  "width": 30,
  "rows": [ { "content": "PART", "height": 8, "elements": [
    { "type": "rectangle", "x": 0, "y": 0, "width": 30, "height": 8, "colour": 155 },
    { "type": "value", "value": "PART_POS", "x": 1, "y": 4.5, "width": 28, "size": 2.5, "align": "center", "colour": 155 },
    { "type": "value", "value": "PROFILE", "x": 1, "y": 1, "width": 28, "size": 2, "align": "center", "colour": 155 }
  ] } ]
}
