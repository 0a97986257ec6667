// Fills a drawing, closes it, and reads and changes it while another one is open. Its records are those of the programs in docs/.

using System;
using System.IO;
using System.Linq;
using System.Runtime.InteropServices;
using System.Text;
using static Session;

static class ClosedDrawing {
    [DllImport(library)] static extern int dotExportSetTransformationPlane(ref Plane plane);
    [DllImport(library)] static extern int dotExportGetTransformationPlane(ref Plane plane);
    [DllImport(library)] static extern uint dotGrExportDrawingHandler(ref Drawing drawing);
    [DllImport(library)] static extern uint dotGrExportDrawingHandlerHandler(ref Command command);
    [DllImport(library)] static extern uint dotGrExportViewHandler(ref Views.View view);
    [DllImport(library)] static extern uint dotGrExportLineHandler(ref Drawings.Line line);
    [DllImport(library)] static extern uint dotGrExportPolylineHandler(ref Polyline line);
    [DllImport(library)] static extern uint dotGrExportTextHandler(ref Drawings.Text text);
    [DllImport(library)] static extern uint dotGrExportStraightDimensionSetHandler(ref Dimensions.DimensionSet set);
    [DllImport(library)] static extern uint dotGrExportIntListHandler(ref IntList list);
    [DllImport(library)] static extern uint dotGrExportPointListHandler(ref PointList list);
    [DllImport(library)] static extern uint dotGrImportPointListHandler(ref PointList list);
    [DllImport(library)] static extern uint dotGrExportDrawingObjectSelectorHandler(ref Selector selector);
    [DllImport(library)] static extern uint dotGrExportEnumeratorHandler(ref Enumeration page);

    [StructLayout(LayoutKind.Sequential)] struct Selector { public int Type, Client1, Client2; }
    [StructLayout(LayoutKind.Sequential)] struct Plane {
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 24)] public double[] Numbers;
        public int Mode, Result;
    }
    [StructLayout(LayoutKind.Sequential)] struct IntList {
        public int Position, Total, Count;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 50)] public int[] Values;
        public int Client1, Client2;
    }
    [StructLayout(LayoutKind.Sequential)] struct Polyline {
        public DrawingHead Head;
        public Visibility Visibility;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string File;
        public int LineType, Colour;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] string reserved;
        public Arrow Arrow;
        public double Bulge;
    }

    const int client = 1;
    static int site, view;

    static int Make(string name) {
        var drawing = new Drawing { Query = (int)Request.Insert, Type = 1, Name = name, Dates = new int[9] };
        Must(dotGrExportDrawingHandler(ref drawing) == 0, "make a drawing");
        return drawing.Id;
    }
    static int Run(int query, int value) {
        var command = new Command { Query = query, Value1 = value };
        Must(dotGrExportDrawingHandlerHandler(ref command) != 0, "command " + query);
        return command.Value2;
    }
    static DrawingHead On(int drawing, int place, Request request, int id = 0) {
        var head = new DrawingHead { Query = (int)request, Client1 = client };
        head.Object.Id = id;
        head.Drawing.Id = drawing;
        head.View.Id = place;
        return head;
    }
    static DrawingHead InView(Request request, int id = 0) { return On(site, view, request, id); }

    static void SendPoints(Point[] points) {  // 50 at a time
        for (int at = 0; at < points.Length; at += 50) {
            var piece = points.Skip(at).Take(50).ToArray();
            var list = new PointList { Position = at, Total = points.Length, Count = piece.Length, Points = new Point[50],
                                                  Client1 = client };
            piece.CopyTo(list.Points, 0);
            Must(dotGrExportPointListHandler(ref list) != 0, "send points");
        }
    }
    static string FetchPoints() {
        var text = "";
        var list = new PointList { Client1 = client };
        do {
            Must(dotGrImportPointListHandler(ref list) != 0, "fetch points");
            foreach (var point in list.Points.Take(list.Count)) text += point.X + "," + point.Y + " ";
        } while (list.Position < list.Total);
        return text;
    }

    static int AddView() {
        var plan = new Views.Axes { X = new Point(1, 0), Y = new Point(0, 1) };
        var record = new Views.View { Name = "Plan", Min = new Point(-500, -500, -500), Max = new Point(6500, 2500, 500),
                                      Origin = new Point(60, 150), System = plan, DisplaySystem = plan };
        record.Head.Query = (int)Request.Insert;
        record.Head.Client1 = client;
        record.Head.Drawing.Id = site;
        record.Attributes = Views.UsualAttributes();
        Views.SendNoTexts(5);
        Must(dotGrExportViewHandler(ref record) == 0, "insert a view");
        return record.Head.Object.Id;
    }
    static string ReadAll(int polyline, int text, int dimension) {
        var shown = new Views.View();
        shown.Head.Query = (int)Request.Select;
        shown.Head.Client1 = client;
        shown.Head.Drawing.Id = site;
        shown.Head.Object.Id = view;
        Must(dotGrExportViewHandler(ref shown) == 0, "read the view");
        FetchPoints();  // of its frame
        var line = new Polyline { Head = On(site, view, Request.Select, polyline) };
        Must(dotGrExportPolylineHandler(ref line) != 0, "read the polyline");
        var all = shown.Name + " 1:" + shown.Attributes.Scale + " | " + line.Colour + " " + FetchPoints() + "| ";
        var words = new Drawings.Text { Head = On(site, sheet, Request.Select, text), Content = new byte[500] };
        Must(dotGrExportTextHandler(ref words) == 0, "read the text");
        var set = new Dimensions.DimensionSet { Head = InView(Request.Select, dimension) };
        Must(dotGrExportStraightDimensionSetHandler(ref set) != 0, "read the dimension");
        all += Encoding.UTF8.GetString(words.Content).TrimEnd('\0') + " at " + words.Position.X + "," + words.Position.Y + " | " + FetchPoints();
        return all + set.Distance + " " + set.Attributes.LineColour + " " + set.FirstReach + " " + set.LastReach;
    }

    static string Open(int line) {  // what the user has before him
        var plane = new Plane { Numbers = new double[24], Mode = 1 };
        dotExportGetTransformationPlane(ref plane);
        var selected = new Enumeration { Kind = 1, Client1 = 3 };
        selected.Drawing.Id = Run(203, 0);
        dotGrExportEnumeratorHandler(ref selected);
        return selected.Drawing.Id + ": " + selected.Count + (selected.Count == 1 && selected.Ids[0] == line ? " the line" : " others") + " " +
               string.Join(" ", plane.Numbers);
    }

    static void Main() {
        StartWithModel("Hall");
        site = Make("Site");
        int other = Make("Other");

        Run(103, site);
        view = AddView();
        var wave = Enumerable.Range(0, 120).Select(i => new Point(i * 50, 1000 + i % 7 * 100, 0)).ToArray();
        SendPoints(wave);
        var polyline = new Polyline { Head = On(site, view, Request.Insert), LineType = 1, Colour = 160 };
        Must(dotGrExportPolylineHandler(ref polyline) != 0, "draw a polyline");
        FetchPoints();
        var text = new Drawings.Text { Head = On(site, sheet, Request.Insert), Position = new Point(20, 30), Content = new byte[500],
                                       Placing = 1, PreferredPlacing = 1, Colour = 155, Height = 5, Font = "romsim", Frame = 1,
                                       FrameColour = 155 };
        Encoding.UTF8.GetBytes("Level first").CopyTo(text.Content, 0);
        Must(dotGrExportTextHandler(ref text) == 0, "write a text");
        SendPoints(new[] { new Point(0, 0, 0), new Point(6000, 0, 0) });
        Views.SendNoTexts(9);
        var set = new Dimensions.DimensionSet { Head = InView(Request.Insert), Distance = 15, Direction = new Point(0, -1, 0),
                                                FirstReach = 4, LastReach = 6 };
        set.Attributes = new Dimensions.DimensionAttributes {
            LineColour = 153, Precision = 2, Format = 1, Sides = 3, Type = 1, ExaggerationDirection = 1, ExaggerationOrigin = 1, TextOnLine = 1,
            Arrow = new Arrow { Type = 1, Height = 1, Width = 2.5 },
            Font = new Dimensions.Font { Name = "Arial", Height = 2.5, Colour = 157 } };
        Must(dotGrExportStraightDimensionSetHandler(ref set) != 0, "dimension it");
        int drawn = polyline.Head.Object.Id, written = text.Head.Object.Id, measured = set.Head.Object.Id;
        FetchPoints();
        var made = ReadAll(drawn, written, measured);
        Run(202, 2);
        Run(103, site);
        Tell("reopened, it is {0}", ReadAll(drawn, written, measured) == made ? "the same" : "another");
        Run(202, 2);

        Run(103, other);
        var line = new Drawings.Line { Head = On(other, sheet, Request.Insert), Start = new Point(10, 10), End = new Point(90, 10),
                                       LineType = 1, Colour = 155 };
        Must(dotGrExportLineHandler(ref line) != 0, "draw a line");
        var ids = new IntList { Total = 1, Count = 1, Values = new int[50], Client1 = client };
        ids.Values[0] = line.Head.Object.Id;
        dotGrExportIntListHandler(ref ids);
        var selector = new Selector { Client1 = client };
        Must(dotGrExportDrawingObjectSelectorHandler(ref selector) == 0, "select the line");
        var plane = new Plane { Numbers = new double[] { 1, 0, 0, 0, 1, 0, 0, 0, 1, -100, -200, -300, 1, 0, 0, 0, 1, 0, 0, 0, 1, 100, 200, 300 } };
        Must(dotExportSetTransformationPlane(ref plane) != 0, "move the work plane");
        var before = Open(line.Head.Object.Id);
        Must(before.Contains("1 the line") && before.EndsWith("100 200 300"), "find the line selected, and the plane");

        Tell("closed, it is {0}", ReadAll(drawn, written, measured) == made ? "the same" : "another");
        text.Head = On(site, sheet, Request.Modify, written);
        text.Content = new byte[500];
        Encoding.UTF8.GetBytes("Level it first").CopyTo(text.Content, 0);
        Must(dotGrExportTextHandler(ref text) == 0, "change the text");
        polyline.Head = On(site, view, Request.Delete, drawn);
        Must(dotGrExportPolylineHandler(ref polyline) != 0, "delete the polyline");
        SendPoints(wave);
        polyline.Head = On(site, view, Request.Insert);
        Must(dotGrExportPolylineHandler(ref polyline) != 0, "draw it again");
        FetchPoints();
        Tell("changed, it is {0}",
             ReadAll(polyline.Head.Object.Id, written, measured) == made.Replace("Level first", "Level it first") ? "as told" : "another");
        Tell("the open one is {0}", Open(line.Head.Object.Id) == before ? "the same" : "another");
    }
}
