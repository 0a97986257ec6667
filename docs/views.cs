// A .NET program that works on the views of a drawing as the user does: it shows a beam and its stirrups, changes the scale, cuts a section,
// enlarges a detail, finds what the views show and hides some of it. Then it takes that back.
//
//     mcs docs/views.cs docs/session.cs -out:views.exe
//     LD_LIBRARY_PATH=build/run/bin mono views.exe
//
// docs/drawings.cs begins with less.

using System;
using System.IO;
using System.Runtime.InteropServices;
using static Session;

static class Views {
    // --- What the system offers --------------------------------------------------------------------------

    [DllImport(library)] static extern int dotExportCreatePart(ref Contour points, ref Part part);
    [DllImport(library)] static extern int dotExportCreateRebarGroup(ref RebarGroup group);
    [DllImport(library)] static extern uint dotGrExportDrawingHandler(ref Drawing drawing);
    [DllImport(library)] static extern uint dotGrExportDrawingHandlerHandler(ref Command command);
    [DllImport(library)] static extern uint dotGrExportViewHandler(ref View view);
    [DllImport(library)] static extern uint dotGrExportViewCommandHandler(ref ViewCommand command);
    [DllImport(library)] static extern uint dotGrExportSectionMarkAttributesHandler(ref SectionMark mark);
    [DllImport(library)] static extern uint dotGrExportDetailMarkAttributesHandler(ref DetailMark mark);
    [DllImport(library)] static extern uint dotGrExportMarkElementListHandler(ref MarkElementList list);
    [DllImport(library)] static extern uint dotGrExportReinforcementHandler(ref Bars bars);
    [DllImport(library)] static extern uint dotGrExportEnumeratorHandler(ref Enumeration page);
    [DllImport(library)] static extern uint dotGrExportCoreInternalCallsHandler(IntPtr call);
    [DllImport(library)] static extern uint dotGrExportPrintDrawing(ref Print print);

    [StructLayout(LayoutKind.Sequential)]
    public struct ViewTag {
        public Point Offset;
        public int Location, gap, Alignment, gap2;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct ViewAttributes {
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string File;
        public double Scale;  // 20: 1:20
        public int Unfolded, Unwarped, Reflected, gap;
        public double NeighbourRoom;
        public int KeepsPlace, gap2, Shortening, ShortensSkewed;
        public double ShortestPiece, ShorteningGap;
        public int HoleSymbols, LevelOfPlane;
        public double Level;
        public int LabelSymbol, gap3;
        public double LabelSymbolSize;
        public int LabelLineType, gap4;
        public double LabelLineLength;
        public int LabelColour, LabelHorizontal, LabelVertical, gap5;
        public ViewTag A1, A2, A3, A4, A5;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Axes {
        public Point Origin, X, Y;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct View {
        public DrawingHead Head;
        public Point Min, Max, Origin, Place;
        public ViewAttributes Attributes;
        double reserved;
        public Point FrameOffset;
        public double FrameWidth, FrameHeight;
        public Axes System, DisplaySystem;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 500)] public string Name;
        int gap;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct SectionMark {
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string File;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 46)] public long[] Looks;
        public int Client1, Client2;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct DetailMark {
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string File;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 26)] public long[] Looks;
        public int Client1, Client2;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct ViewCommand {
        public DrawingHead Head;
        public int Kind, View, Mark, gap;  // 1 a detail, 2 a section, 4 to 8 front, top, back, bottom and 3d
        public Point A, B, C, Place, From, To;
        public ViewAttributes Attributes;
        double reserved;
        public SectionMark SectionMark;
        public DetailMark DetailMark;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Bars {
        public DrawingHead Head;
        public Identifier Model;
        public Visibility Visibility;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 21)] public long[] Looks;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct MarkElementList {  // index -1: an empty one
        public int Index, gap;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 146)] public long[] Element;
        public int Client1, Client2;
    }

    // --- What the program does ---------------------------------------------------------------------------

    static int CreateBeam() {
        var points = new Contour { Count = 2, X = new double[99], Y = new double[99], Z = new double[99] };
        points.X[1] = 6000;
        var beam = new Part { Profile = "600*300", Material = "C25/30", Name = "BEAM", PartPrefix = "B", PartStartNumber = 1,
                              AssemblyPrefix = "CB", AssemblyStartNumber = 1, Rotation = 1 };
        beam.Head.Type = 1;
        Must(dotExportCreatePart(ref points, ref beam) != 0, "create a beam");
        return beam.Head.Object.Id;
    }

    static void Reinforce(int beam) {  // stirrups from one end to the other
        var bars = new RebarGroup { PolygonCount = 1, PointCount = 5, X = new double[990], Y = new double[990], Z = new double[990],
                                    Start = new Point(0, 0), End = new Point(6000, 0), SpacingType = 1, SpacingCount = 23,
                                    Repeats = new int[99], Spacings = new double[99], Exclude = 1, Kind = 1 };
        double[] y = { -125, 125, 125, -125, -125 }, z = { -275, -275, 275, 275, -275 };
        y.CopyTo(bars.Y, 0);
        z.CopyTo(bars.Z, 0);
        bars.Repeats[0] = 23;
        bars.Spacings[0] = 250;
        bars.Base.Father.Id = beam;
        bars.Base.Size = "8";
        bars.Base.Grade = "A500HW";
        Must(dotExportCreateRebarGroup(ref bars) != 0, "reinforce it");
    }

    static int drawing;

    static DrawingHead On(Request request, int id = 0) {
        var head = new DrawingHead { Query = (int)request, Client1 = 1 };
        head.Object.Id = id;
        head.Drawing.Id = drawing;
        return head;
    }

    static void Open() {
        var made = new Drawing { Query = (int)Request.Insert, Type = 1, Name = "Beam", Dates = new int[9] };
        Must(dotGrExportDrawingHandler(ref made) == 0, "make a drawing");
        drawing = made.Id;
        var open = new Command { Query = 103, Value1 = drawing };
        Must(dotGrExportDrawingHandlerHandler(ref open) != 0, "open it");
    }

    public static void SendNoTexts(int count) {  // for labels that say only the name
        var none = new MarkElementList { Index = -1, Client1 = 1 };
        while (count-- > 0) dotGrExportMarkElementListHandler(ref none);
    }

    static View Read(int id) {
        var view = new View { Head = On(Request.Select, id) };
        Must(dotGrExportViewHandler(ref view) == 0, "read the view");
        return view;
    }

    public static ViewAttributes UsualAttributes() {
        var usual = new ViewAttributes { Scale = 50, ShortestPiece = 400, ShorteningGap = 3, LabelSymbol = 1, LabelLineType = 1,
                                         LabelColour = 158, LabelHorizontal = 1, LabelVertical = 1 };
        usual.A1.Location = usual.A2.Location = usual.A3.Location = usual.A4.Location = usual.A5.Location = 1;
        return usual;
    }

    static int ShowBeam() {  // from the front, with all that lies in the box
        var front = new Axes { X = new Point(1, 0), Y = new Point(0, 0, 1) };
        var view = new View { Head = On(Request.Insert), Name = "Beam", Min = new Point(-300, -400, -400), Max = new Point(6300, 400, 400),
                              Origin = new Point(40, 200), System = front, DisplaySystem = front };
        view.Attributes = UsualAttributes();
        SendNoTexts(5);
        Must(dotGrExportViewHandler(ref view) == 0, "show the beam");
        return view.Head.Object.Id;
    }

    static ViewCommand CommandIn(int view, int kind, Point place, double scale) {
        var command = new ViewCommand { Head = On(Request.Insert, view), Kind = kind, Place = place, Attributes = Read(view).Attributes };
        command.Attributes.Scale = scale;
        command.SectionMark.File = command.DetailMark.File = "standard";
        Must(dotGrExportSectionMarkAttributesHandler(ref command.SectionMark) == 0, "read how section marks look");
        Must(dotGrExportDetailMarkAttributesHandler(ref command.DetailMark) != 0, "read how detail marks look");
        SendNoTexts(10);
        return command;
    }

    static int[] List(int parent, int type) {
        var page = new Enumeration { Kind = 2, Client1 = 2 };
        page.Parent.Id = parent;
        page.Drawing.Id = drawing;
        dotGrExportEnumeratorHandler(ref page);
        var found = new System.Collections.Generic.List<int>();
        for (int i = 0; i < page.Count; ++i)
            if (page.Types[i] == type) found.Add(page.Ids[i]);
        return found.ToArray();
    }

    static void Undo() {
        const int size = 8192, undo = 487301;
        var call = Marshal.AllocHGlobal(size);
        Marshal.Copy(new byte[size], 0, call, size);
        Marshal.WriteInt32(call, 8, undo);
        dotGrExportCoreInternalCallsHandler(call);
        Marshal.FreeHGlobal(call);
    }

    static int StateOf(int bars) {
        var record = new Bars { Head = On(Request.Select, bars) };
        dotGrExportReinforcementHandler(ref record);
        return record.Visibility.State;
    }

    static void Main(string[] arguments) {
        var folder = StartWithModel("Hall");
        Reinforce(CreateBeam());
        Open();

        int front = ShowBeam();
        var view = Read(front);
        view.Head.Query = (int)Request.Modify;
        view.Attributes.Scale = 25;
        Must(dotGrExportViewHandler(ref view) == 0, "change its scale");
        Tell("{0} 1:{1}, {2:0} mm wide", view.Name, view.Attributes.Scale, view.FrameWidth);

        var section = CommandIn(front, 2, new Point(330, 200), 10);
        section.A = new Point(2000, -400);  // one looks to the left of the way from B to A
        section.B = new Point(2000, 400);
        section.From = new Point(2000, 0);
        section.To = new Point(2300, 0);
        Must(dotGrExportViewCommandHandler(ref section) == 0, "cut a section");
        var detail = CommandIn(front, 1, new Point(100, 100), 10);
        detail.A = new Point(5800, 0);
        detail.B = new Point(6100, 400);
        detail.C = new Point(6400, 500);
        Must(dotGrExportViewCommandHandler(ref detail) == 0, "enlarge a detail");
        var top = CommandIn(front, 5, new Point(40, 30), 50);
        Must(dotGrExportViewCommandHandler(ref top) == 0, "show it from above");

        foreach (int id in List(sheet, 1)) {
            var shown = Read(id);
            Tell("\"{0}\" 1:{1} shows {2} part, {3} group of bars", shown.Name, shown.Attributes.Scale, List(id, 2).Length, List(id, 39).Length);
        }

        var bars = new Bars { Head = On(Request.Select, List(detail.View, 39)[0]) };
        dotGrExportReinforcementHandler(ref bars);
        bars.Head.Query = (int)Request.Modify;
        bars.Visibility.Request = 1;  // hidden in this view
        dotGrExportReinforcementHandler(ref bars);
        Must(bars.Head.Result == 0, "hide the stirrups");
        int hidden = StateOf(bars.Head.Object.Id);
        Undo();
        Tell("hidden: {0}, taken back: {1}", hidden, StateOf(bars.Head.Object.Id));
        var close = new Command { Query = 202, Value1 = 2 };  // and save it
        Must(dotGrExportDrawingHandlerHandler(ref close) != 0, "close the drawing");
        var print = new Print { Drawing = drawing, Device = "PDF, A3", Copies = 1, File = Path.Combine(folder, "beam.pdf") };
        Must(dotGrExportPrintDrawing(ref print) != 0, "print it");
        if (arguments.Length > 0) File.Copy(print.File, arguments[0], true);
        Directory.Delete(folder, true);
    }
}
