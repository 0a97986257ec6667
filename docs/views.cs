// A .NET program that works on the views of a drawing as the user does: it shows a beam and its stirrups, changes the scale, cuts a section,
// enlarges a detail, finds what the views show and hides some of it. Then it takes that back.
//
//     mcs docs/views.cs -out:views.exe
//     LD_LIBRARY_PATH=build/run/bin mono views.exe
//
// docs/drawings.cs begins with less.

using System;
using System.IO;
using System.Runtime.InteropServices;

static class Views {
    const string library = "vorskgirdex_application";

    // --- What the system offers --------------------------------------------------------------------------

    [DllImport(library)] static extern int applSetApplicationLanguage(string name);
    [DllImport(library)] static extern int application_init(int count, string[] arguments);
    [DllImport(library)] static extern int vgGetAvailableEnvironments(out StringList names, out StringList paths, IntPtr common);
    [DllImport(library)] static extern int vgDoLogin(string environmentFile, string roleFile, string modelFolder);
    [DllImport(library)] static extern int dotExportCreateEmptyModel(ref NewModel model);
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

    enum Request { Delete, Insert, Modify, Select }
    const int sheet = -55;  // as a view

    [StructLayout(LayoutKind.Sequential)]
    struct StringList {
        public int Count;
        public IntPtr Items;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct NewModel {
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 1024)] public string Folder;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 276)] public string Name;
        public int Shared;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Identifier {
        public int Id, Second;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 64)] public string Guid;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Head {
        public Identifier Object, Drawing, View;
        public int Type, Query, Result, Client1, Client2, Uncommitted;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Point {
        public double X, Y, Z;
        public Point(double x, double y, double z = 0) { X = x; Y = y; Z = z; }
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Visibility {
        public int Request, State;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct ModelHead {
        public Identifier Object;
        public int Type;  // 1: a beam
        int reserved1, reserved2, reserved3;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string Label;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Contour {
        public int Count;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 99)] public double[] X, Y, Z;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 99)] public int[] Chamfers;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 99)] public double[] ChamferX, ChamferY, DZ1, DZ2;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Part {
        public ModelHead Head;
        public double PlaneOffset, DepthOffset, RotationOffset;
        public int Plane, Depth, Rotation;
        int reserved;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 1024)] public string Profile;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string Material, PartPrefix;
        public int PartStartNumber;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string AssemblyPrefix;
        public int AssemblyStartNumber;
        public double Angle, Angle2, Cambering, Shortening;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string Name, Class, Finish;
        public int CastUnitType, PourPhase;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 3)] public double[] StartOffset, EndOffset;
        public double Radius;
        public int Form;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Reinforcement {
        public ModelHead Head;
        public Identifier Father;
        public int FatherType;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 23)] int[] reserved;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string Size, Grade, Name;
        public int Class;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string Prefix;
        public int StartNumber, RadiusCount;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 99)] public double[] Radii;
        public double PlaneOffset;
        public int StartOffsetType;
        public double StartOffset;
        public int EndOffsetType;
        public double EndOffset;
        public int OnPlaneCount;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 99)] public double[] OnPlaneOffsets;
        public int Client1, Client2;
        public double SecondPlaneOffset;
        public int CreationMethod;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct RebarHook {
        public double Angle, Radius, Length;
        public int Shape;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct RebarGroup {
        public Reinforcement Base;
        public RebarHook StartHook, EndHook;
        public int Exclude, PolygonCount, PointCount;  // 1: no bar is left out
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 990)] public double[] X, Y, Z;
        public int SpacingType, SpacingCount;  // 1: a list
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 99)] public int[] Repeats;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 99)] public double[] Spacings;
        public int Form;
        public Point Start, End;
        public int Kind;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Drawing {
        public int Id, gap;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 64)] public string Key;
        public int ModelObject;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 68)] string reserved;
        public double Width, Height;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 9)] public int[] Dates;
        public int Type;  // 1: general arrangement
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 200)] public string Name, Title1, Title2, Title3;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string AttributeFile, Mark;
        public int IsMaster, IsUpToDate, IsLocked, IsFrozen, ChangeState, Query, Result, Sheet;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 84)] public string Layout;
        public int LayoutValue1;
        public double LayoutWidth, LayoutHeight;
        public int LayoutFlag, LayoutValue2, LayoutValue3, gap2;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Command {
        public int Value1, Value2, Query, Result;  // 103 opens the drawing of value 1, 202 closes it: 2 saves it
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Enumeration {
        public int More, Count, Kind, All, Start;  // kind 2: the objects of the parent
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 500)] public int[] Ids, Types;  // type 4 a text, 6 a line …
        public Identifier Parent, Drawing;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] string reserved;
        public int Client1, Client2;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Print {
        public int Drawing, gap;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 60)] public string Device;
        public int ScaleType;
        public double Scale;
        public int OnSeveralSheets;
        public short Copies, gap2;
        public int Orientation, Area;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 1024)] public string File;
        public int Result, gap3;
    }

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
        public Head Head;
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
        public Head Head;
        public int Kind, View, Mark, gap;  // 1 a detail, 2 a section, 4 to 8 front, top, back, bottom and 3d
        public Point A, B, C, Place, From, To;
        public ViewAttributes Attributes;
        double reserved;
        public SectionMark SectionMark;
        public DetailMark DetailMark;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Bars {
        public Head Head;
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

    [DllImport("libc")] static extern int dup(int file);
    [DllImport("libc")] static extern long write(int file, byte[] bytes, long count);
    static int console;  // the system's log takes the place of standard output

    static void Tell(string format, params object[] values) {
        var bytes = System.Text.Encoding.UTF8.GetBytes(string.Format(format, values) + "\n");
        write(console, bytes, bytes.Length);
    }

    static void Must(bool done, string deed) {
        if (!done) throw new Exception("Could not be done: " + deed);
    }

    static void Login() {
        console = dup(1);
        applSetApplicationLanguage("ENGLISH");
        application_init(0, new string[0]);
        StringList names, paths;
        vgGetAvailableEnvironments(out names, out paths, IntPtr.Zero);
        Must(paths.Count > 0, "find an environment");
        Must(vgDoLogin(Marshal.PtrToStringAnsi(Marshal.ReadIntPtr(paths.Items)), "", null) != 0, "log in");
    }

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

    static Head On(Request request, int id = 0) {
        var head = new Head { Query = (int)request, Client1 = 1 };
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

    static void SendNoTexts(int count) {  // for labels that say only the name
        var none = new MarkElementList { Index = -1, Client1 = 1 };
        while (count-- > 0) dotGrExportMarkElementListHandler(ref none);
    }

    static View Read(int id) {
        var view = new View { Head = On(Request.Select, id) };
        Must(dotGrExportViewHandler(ref view) == 0, "read the view");
        return view;
    }

    static int ShowBeam() {  // from the front, with all that lies in the box
        var front = new Axes { X = new Point(1, 0), Y = new Point(0, 0, 1) };
        var view = new View { Head = On(Request.Insert), Name = "Beam", Min = new Point(-300, -400, -400), Max = new Point(6300, 400, 400),
                              Origin = new Point(40, 200), System = front, DisplaySystem = front };
        view.Attributes = new ViewAttributes { Scale = 50, ShortestPiece = 400, ShorteningGap = 3, LabelSymbol = 1, LabelLineType = 1,
                                               LabelColour = 158, LabelHorizontal = 1, LabelVertical = 1 };
        view.Attributes.A1.Location = view.Attributes.A2.Location = view.Attributes.A3.Location = view.Attributes.A4.Location =
            view.Attributes.A5.Location = 1;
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
        var folder = Path.Combine(Path.GetTempPath(), "Views from dotnet " + Guid.NewGuid().ToString("N"));
        Directory.CreateDirectory(folder);
        Login();
        var model = new NewModel { Folder = folder, Name = "Hall" };
        Must(dotExportCreateEmptyModel(ref model) != 0, "create a model");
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
