// A .NET program that details in the place of the user: it dimensions a part in its drawing, marks the part and its bolts, changes what a mark
// says and how the dimensions look, and reads it all again from the closed drawing.
//
//     mcs docs/dimensions.cs docs/session.cs -out:dimensions.exe
//     LD_LIBRARY_PATH=build/run/bin mono dimensions.exe
//
// docs/drawings.cs begins with less.

using System;
using System.IO;
using System.Linq;
using System.Runtime.InteropServices;
using System.Text;
using static Session;

static class Dimensions {
    // --- What the system offers --------------------------------------------------------------------------

    [DllImport(library)] static extern int dotExportCreatePart(ref Contour points, ref Part part);
    [DllImport(library)] static extern int dotExportCreateBoltGroup(ref BoltShape shape, ref BoltGroup bolts);
    [DllImport(library)] static extern int dotExportSelectAssembly(ref Assembly assembly);
    [DllImport(library)] static extern int dotExportDasStartAction(string name, string parameter);
    [DllImport(library)] static extern uint dotGrExportDrawingHandler(ref Drawing drawing);
    [DllImport(library)] static extern uint dotGrExportEnumeratorHandler(ref Enumeration page);
    [DllImport(library)] static extern uint dotGrExportPointListHandler(ref PointList list);
    [DllImport(library)] static extern uint dotGrImportPointListHandler(ref PointList list);
    [DllImport(library)] static extern uint dotGrExportMarkElementListHandler(ref MarkElementList list);
    [DllImport(library)] static extern uint dotGrImportMarkElementListHandler(ref MarkElementList list);
    [DllImport(library)] static extern uint dotGrExportStraightDimensionSetHandler(ref DimensionSet set);
    [DllImport(library)] static extern uint dotGrExportMarkHandler(ref Mark mark);

    const int client = 1;  // what is longer than a record waits under this key

    [StructLayout(LayoutKind.Sequential)]
    public struct Font {
        public int Colour, gap;
        public double Height;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string Name;
        public int Italic, Bold, Underlined, gap2;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct MarkElement {
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 256)] public string Text;
        public int Kind;  // 1 a text, 2 a new line, 24 the profile, 8 the diameter of bolts …
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string Name;
        int gap, gap2;
        public int FrameType;
        public Font Font;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string Value;  // told
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 156)] int[] others;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct MarkElementList {
        public int Index, gap;
        public MarkElement Element;
        public int Client1, Client2;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct DimensionAttributes {
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string File;
        public Arrow Arrow;
        public int LineColour, Precision, Format, Units, GroupsDigits, gap, PlacingMode, Sides;
        public double Margin, Minimum;
        public Font Font;
        public int Frame, TextOnLine, Client1, Client2;
        public int MinimumToCombine, Combine, Type, ShortExtensions, IsShort, UpdatesGrouping, SetFlag, CreationWord;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 256)] public string ExcludeFilter;
        public int Exaggerates, ExaggerationDirection, ExaggerationOrigin, gap2;
        public double ExaggerationWidth, ExaggerationPosition, ExaggerationHeight;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct DimensionSet {
        public DrawingHead Head;
        public Visibility Visibility;
        public DimensionAttributes Attributes;
        public double Distance;  // on paper
        public Point Direction;  // from the points to the line
        public double FirstReach, LastReach;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Mark {
        public DrawingHead Head;
        public Point Position;
        public double ContentHeight;
        public int LineCount, gap;
        public int Placing, gap2;  // 2: with a leader line to the next point
        public Point PlacingPoint, PlacingStart, PlacingEnd;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string File;
        public double Angle;
        public Font Font;
        public int Frame, FrameColour;
        public double FrameHeight, FrameWidth, PlacingAngle;
        public Point FramePoint;
        double reserved;
        public Arrow Arrow;
        public int PreferredPlacing, gap3, IsFree, gap4;  // 2: with a leader line
        public double Minimum, Margin;
        public int Quarter1, Quarter2, Quarter3, Quarter4, ModelObject, Client1, Client2, gap5;
        public int MarkedObject, IsChanged;
        public Visibility Visibility;
    }

    // --- What the program does ---------------------------------------------------------------------------

    static int CreatePlate(double y) {
        var points = new Contour { Count = 2, X = new double[99], Y = new double[99], Z = new double[99] };
        points.Z[1] = 800;
        points.Y[0] = points.Y[1] = y;
        var plate = new Part { Profile = "PL10*200", Material = "S235JR", Name = "PLATE", Class = "3",
                               PartPrefix = "P", PartStartNumber = 1, AssemblyPrefix = "A", AssemblyStartNumber = 1 };
        plate.Head.Type = 1;
        Must(dotExportCreatePart(ref points, ref plate) != 0, "create a plate");
        return plate.Head.Object.Id;
    }

    static void Bolt(int plate, int cover) {
        var shape = new BoltShape { XCount = 1, X = new double[100], YCount = 1, Y = new double[100] };
        shape.X[0] = 400;
        shape.Y[0] = 100;
        var bolts = new BoltGroup { Size = 20, Tolerance = 2, Standard = "7990", CutLength = 100, HasBolts = 1, HoleType = 1,
                                    ConnectAssemblies = 1,
                                    WashersAndNuts = new[] { 0, 0, 1, 1, 0 }, First = new Point(0, -5, 200), Second = new Point(0, -5, 800) };
        bolts.Head.Type = 15;
        bolts.BoltedTo.Id = plate;
        bolts.ToBeBolted.Id = cover;
        Must(dotExportCreateBoltGroup(ref shape, ref bolts) != 0, "bolt the plates");
    }

    static int drawing, view;

    static DrawingHead On(Request request, int id = 0) {
        var head = new DrawingHead { Query = (int)request, Client1 = client };
        head.Object.Id = id;
        head.Drawing.Id = drawing;
        head.View.Id = view;
        return head;
    }

    static int Find(int parent, int type) {  // the first object of the type in a view or on the sheet
        var page = new Enumeration { Kind = 2, Client1 = client };
        page.Parent.Id = parent;
        page.Drawing.Id = drawing;
        Must(dotGrExportEnumeratorHandler(ref page) != 0, "list what is there");
        int at = Array.IndexOf(page.Types, type, 0, page.Count);
        Must(at >= 0, "find an object of type " + type);
        return page.Ids[at];
    }

    static void SendElements(params MarkElement[] elements) {
        var list = new MarkElementList { Client1 = client };
        foreach (var element in elements) {
            list.Element = element;
            Must(dotGrExportMarkElementListHandler(ref list) == 0, "send an element");
            ++list.Index;
        }
        list.Index = elements.Length > 0 ? 1000 : -1;
        Must(dotGrExportMarkElementListHandler(ref list) == 0, "send a list of elements");
    }

    static string FetchContent() {  // as it reads
        var said = "";
        for (var list = new MarkElementList { Client1 = client }; dotGrImportMarkElementListHandler(ref list) != 0;)
            said += list.Element.Kind == 1 ? list.Element.Text : list.Element.Value;
        return said;
    }

    static MarkElement Element(int kind, string text = "") {
        return new MarkElement { Kind = kind, Text = text, Font = new Font { Name = "Arial", Height = 3.5, Colour = 155 } };
    }

    static int AddMark(int thing, Point place, Point target, params MarkElement[] content) {
        var mark = new Mark { Head = On(Request.Insert), Position = place, Placing = 2, PlacingPoint = target, PreferredPlacing = 2,
                              Frame = 2, FrameColour = 155, Minimum = 2, Margin = 1, MarkedObject = thing };
        SendElements(content);
        Must(dotGrExportMarkHandler(ref mark) == 0, "mark an object");
        Tell("a mark: {0}", FetchContent());
        return mark.Head.Object.Id;
    }

    static Mark ReadMark(int id) {
        var mark = new Mark { Head = On(Request.Select, id) };
        Must(dotGrExportMarkHandler(ref mark) == 0, "read a mark");
        return mark;
    }

    static readonly int[] tags = { 1, 2, 3, 8, 4, 5, 6, 9, 7 };  // places beside a dimension, as they are fetched
    static void SendTags(string below) {
        foreach (int place in tags.Reverse())
            if (place == 5) SendElements(Element(1, below)); else SendElements();
    }
    static string FetchTags() { return string.Concat(tags.Select(place => FetchContent())); }

    static double[] FetchPoints() {
        var list = new PointList { Client1 = client };
        Must(dotGrImportPointListHandler(ref list) != 0, "fetch the points");
        return list.Points.Take(list.Count).Select(point => point.X).ToArray();
    }

    static int AddDimensions(params Point[] points) {
        var list = new PointList { Total = points.Length, Count = points.Length, Points = new Point[50], Client1 = client };
        points.CopyTo(list.Points, 0);
        Must(dotGrExportPointListHandler(ref list) != 0, "send the points");
        SendTags("holes");
        var set = new DimensionSet { Head = On(Request.Insert), Distance = 20, Direction = new Point(0, -1, 0) };
        set.Attributes = new DimensionAttributes { Arrow = new Arrow { Type = 1, Height = 1, Width = 2.5 }, LineColour = 157, Precision = 2,
                                                   Format = 1, Sides = 3, Type = 1, ExaggerationDirection = 1, ExaggerationOrigin = 1,
                                                   TextOnLine = 1, Font = new Font { Name = "Arial", Height = 2.5, Colour = 157 } };
        Must(dotGrExportStraightDimensionSetHandler(ref set) != 0, "dimension the view");
        Tell("dimensions through {0}, {1}", string.Join(" ", FetchPoints()), FetchTags());
        return set.Head.Object.Id;
    }

    static DimensionSet ReadDimensions(int id) {
        var set = new DimensionSet { Head = On(Request.Select, id) };
        Must(dotGrExportStraightDimensionSetHandler(ref set) != 0, "read the dimensions");
        return set;
    }

    static void Main() {
        var folder = StartWithModel("Hall");
        int plate = CreatePlate(0);
        Bolt(plate, CreatePlate(-10));
        Must(dotExportDasStartAction("NumberModified", "") != 0, "number the parts");
        var assembly = new Assembly();
        assembly.Member.Id = plate;
        Must(dotExportSelectAssembly(ref assembly) != 0, "read the assembly of a part");

        var made = new Drawing { Query = (int)Request.Insert, Type = 3, ModelObject = assembly.Head.Object.Id, Name = "Plates", Dates = new int[9] };
        Must(dotGrExportDrawingHandler(ref made) == 0, "make its drawing");
        drawing = made.Id;
        view = Find(sheet, 1);
        int dimensions = AddDimensions(new Point(0, -100, 0), new Point(200, -100, 0), new Point(600, -100, 0), new Point(800, -100, 0));
        int mark = AddMark(Find(view, 2), new Point(950, 20, 0), new Point(400, 0, 0), Element(1, "Plate "), Element(24));
        int boltMark = AddMark(Find(view, 3), new Point(950, 150, 0), new Point(600, 0, 0), Element(1, "M"), Element(8));

        // The mark says more, the dimensions get another look.
        var changed = ReadMark(mark);
        FetchContent();
        changed.Head.Query = (int)Request.Modify;
        changed.FrameColour = 160;
        SendElements(Element(1, "Cover "), Element(24), Element(1, ", galvanised"));
        Must(dotGrExportMarkHandler(ref changed) == 0, "change the mark");
        FetchContent();
        var look = ReadDimensions(dimensions);
        FetchTags();
        look.Head.Query = (int)Request.Modify;
        look.Attributes.LineColour = 153;
        look.Attributes.Arrow.Type = 3;
        look.Distance = 25;
        SendTags("bolts");
        Must(dotGrExportStraightDimensionSetHandler(ref look) != 0, "change the dimensions");
        FetchTags();

        var mine = ReadMark(mark);
        Tell("read again: {0}, frame {1}", FetchContent(), mine.FrameColour);
        ReadMark(boltMark);
        Tell("read again: {0}", FetchContent());
        var set = ReadDimensions(dimensions);
        Tell("read again: {0}, {1}, {2} mm away, colour {3}, arrow {4}", string.Join(" ", FetchPoints()), FetchTags(), set.Distance,
             set.Attributes.LineColour, set.Attributes.Arrow.Type);
        Directory.Delete(folder, true);
    }
}
