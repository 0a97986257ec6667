// A .NET program that loads VorskGirdex, makes a model of 1,200 beams and reads it again; then it bolts, welds, connects and
// reinforces parts, loads them and plans their work. Last it asks for a pick as a plug-in does, and hears of it.
//
//     mcs docs/client.cs docs/session.cs -out:client.exe
//     LD_LIBRARY_PATH=build/run/bin mono client.exe
//
// The functions and their records stand in src/openapi/model/; record.h there tells what holds for all of them.

using System;
using System.IO;
using System.Runtime.InteropServices;
using System.Text;
using static Session;

static class Client {
    // --- What the system offers --------------------------------------------------------------------------

    [DllImport(library)] static extern int dotExportSaveOperation(ref SaveOperation operation);
    [DllImport(library)] static extern int dotExportCommitChanges(string comment);
    [DllImport(library)] static extern int dotExportCreatePart(ref Contour points, ref Part part);
    [DllImport(library)] static extern int dotExportSelectPart(ref Contour points, ref Part part);
    [DllImport(library)] static extern int dotExportSetProperty(ref Property property);
    [DllImport(library)] static extern int dotExportGetProperties(ref PropertyQuery query);
    [DllImport(library)] static extern int dotExportEnumerateObjects(ref Enumeration enumeration);
    [DllImport(library)] static extern int dotExportDeleteObject(ref Identifier thing);
    [DllImport(library)] static extern int dotExportCreateBoltGroup(ref BoltShape shape, ref BoltGroup bolts);
    [DllImport(library)] static extern int dotExportModifyBoltGroup(ref BoltShape shape, ref BoltGroup bolts);
    [DllImport(library)] static extern int dotExportSelectBoltGroup(ref BoltShape shape, ref BoltGroup bolts);
    [DllImport(library)] static extern int dotExportCreateWeld(ref Weld weld);
    [DllImport(library)] static extern int dotExportSelectWeld(ref Weld weld);
    [DllImport(library)] static extern int dotExportInitializeComponentStacks();
    [DllImport(library)] static extern int dotExportAddComponentAttributeToStack(ref ComponentAttribute value);
    [DllImport(library)] static extern int dotExportCreateComponent(ref Component component);
    [DllImport(library)] static extern int dotExportSelectComponent(ref Component component);
    [DllImport(library)] static extern int dotExportSelectAssembly(ref Assembly assembly);
    [DllImport(library)] static extern int dotExportCreateRebarGroup(ref RebarGroup group);
    [DllImport(library)] static extern int dotExportSelectRebarGroup(ref RebarGroup group);
    [DllImport(library)] static extern int dotExportCreateLoadGroup(ref LoadGroup group);
    [DllImport(library)] static extern int dotExportCreateLoad(ref Load load, ref LoadValues values);
    [DllImport(library)] static extern int dotExportSelectLoad(ref Load load, ref LoadValues values);
    [DllImport(library)] static extern int dotExportCreateTask(ref Task task);
    [DllImport(library)] static extern int dotExportSelectTask(ref Task task);
    [DllImport(library)] static extern int dotExportTaskObjectAttach(ref TaskObjects objects);

    delegate int EventHandler(string className, string method, string parameter);
    [DllImport(library)] static extern void vgSetDotNetHost(EventHandler handler);
    [DllImport(library)] static extern int dotExportDasStartCommand(string name, string parameter, IntPtr finished);
    [DllImport(library)] static extern int dotExportGetCommandName(ref CommandName command);
    [DllImport(library)] static extern int dotExportDMGetPreviewPolylinePolymeshForCreation(int kind, ref ShapeLine line, ref Polymeshes shapes);
    [DllImport(library)] static extern int dotImportPointListHandler(ref PointList list);

    [StructLayout(LayoutKind.Sequential)]
    public struct Property {
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string Name;
        public int Type, Gap;  // 0 integer, 1 double, 2 text
        public int Id, Second;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 64)] string reserved;
        public int Integer, Gap2;
        public double Double;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string Text;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Text80 {
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string Text;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct PropertyQuery {
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 10)] public Text80[] Names;
        public int Type, Mode, Id;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 17)] int[] reserved;
        public int First, Count;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 10)] public int[] Found, Integers;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 10)] public double[] Doubles;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 10)] public Text80[] Texts;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Enumeration {
        public int More, Count, Kind, Parameter, Start;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 500)] public Identifier[] Rows;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 500)] public int[] Types;
        public Identifier Object;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 84)] public string Filter;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 6)] public double[] Box;
        public int View;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 40)] public string Stamp;
        public int Client1, Client2;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct SaveOperation {
        public int Operation;  // 0 save, 1 open the folder
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 1024)] public string Folder;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Weld {
        public ModelHead Head, Main, Secondary;  // 8: along a line
        public double SizeAbove;
        public int TypeAbove;
        public double AngleAbove;
        public int ContourAbove, FinishAbove;
        public double LengthAbove, PitchAbove;
        public int IncrementsAbove;
        public double SizeBelow;
        public int TypeBelow;
        public double AngleBelow;
        public int ContourBelow, FinishBelow;
        public double LengthBelow, PitchBelow;
        public int IncrementsBelow;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 81)] public string Reference;
        public int Shop, Around;
        public double RootOpeningAbove;
        public int Position;
        public Point Direction;
        public int IsStitched;
        public double RootFaceAbove, ThroatAbove;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 21)] public string PrefixAbove, PrefixBelow;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string Text;
        public int ElectrodeClass;
        public double ElectrodeStrength, ElectrodeCoefficient;
        public int Process, Inspection;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 99)] public int[] Linked;
        int reserved;
        public int Code;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string Text2;
        public int ConnectAssemblies, OnlyLinked;
        public double RootOpeningBelow, RootFaceBelow, ThroatBelow;
        public int Shape, Placement, Preparation;
        public int Client1, Client2;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct ComponentAttribute {
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string Name;
        public int Type, Integer;
        public double Double;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string Text;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Component {
        public ModelHead Head;  // 24: a connection
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string Name;
        public int Number;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 255)] public string AttributeFile;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 20)] public string Code;
        public Point Up;
        public int UpType, PositionType, DetailType, HasExactPositions;
        public int Status, Group;  // status 0: it could be built
        public int Main, SecondaryCount;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 10)] public int[] Secondaries;
        public int PointCount;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 99)] public double[] X, Y, Z;
        public double PlaneOffset, DepthOffset, RotationOffset;
        public int Plane, Depth, Rotation;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct LoadGroup {
        public ModelHead Head;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 128)] public string Name;
        public int Direction, Kind, Compatible, Incompatible, Colour;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Load {
        public ModelHead Head;  // 19: along a line
        public Identifier AttachedTo;
        public int Spanning;
        public Point PrimaryAxis;
        public int IsAxisWeightAutomatic;
        public double AxisWeight, DispersionAngle;
        public int CreatesFixedSupports, Attachment, FilterMode;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 81)] public string Filter;
        public Point Reach;
        public Identifier Group;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct LoadValues {
        public int Count;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 99)] public double[] X, Y, Z;
        public Point First, Second, Third, Fourth, Moment;
        public double StartDistance, EndDistance, StartTorsion, EndTorsion;
        public int Form, Gap;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 4)] public double[] Temperatures;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Task {
        public ModelHead Head;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 256)] public string Name;
        public int Completeness, IsCritical, IsLocal, WorkType;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 1024)] public string Description;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 256)] public string Contractor;
        public int PlannedStart, PlannedEnd;
        public double PlannedWork;
        public int ActualStart, ActualEnd;
        public double ActualWork;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct TaskObjects {
        public ModelHead Task;
        public int Operation, Count;  // 0 attach
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 2048)] public int[] Objects;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct CommandName {
        public int IsLasting;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string Name, Parameter;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct ShapeLine {
        public int Count;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 99)] public Point[] Points;
        public Point Direction;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Polymeshes {
        public int Count, Faces, Loops, Client1, Client2;
    }

    // --- What the program does ---------------------------------------------------------------------------

    static int CreateBeam(string profile, Point from, Point to, int rotation = 0, string material = "S235JR") {  // 1: its web stands upright
        var points = new Contour { Count = 2, X = new double[99], Y = new double[99], Z = new double[99] };
        points.X[0] = from.X; points.Y[0] = from.Y; points.Z[0] = from.Z;
        points.X[1] = to.X; points.Y[1] = to.Y; points.Z[1] = to.Z;
        var beam = new Part { Profile = profile, Rotation = rotation, Material = material, Name = "BEAM", Class = "3",
                              PartPrefix = "P", PartStartNumber = 1, AssemblyPrefix = "A", AssemblyStartNumber = 1 };
        beam.Head.Type = 1;
        Must(dotExportCreatePart(ref points, ref beam), "create a beam");
        return beam.Head.Object.Id;
    }

    static int CountBeams(Action<Identifier> visit) {
        var page = new Enumeration { Kind = 7, Types = new int[500], Client1 = 1 };
        do {
            page.Types[0] = 1;
            page.Types[1] = 0;
            Must(dotExportEnumerateObjects(ref page), "list the beams");
            Tell("{0} beams from {1} on", page.Count, page.Start);
            for (int i = 0; i < page.Count; ++i) visit(page.Rows[i]);
            page.Start += page.Count;
        } while (page.More != 0);
        return page.Start;
    }

    static string ReadComment(int id) {
        var query = new PropertyQuery { Names = new Text80[10], Type = 2, Mode = 0, Id = id, Count = 1 };
        query.Names[0].Text = "comment";
        Must(dotExportGetProperties(ref query), "read the comment");
        return query.Texts[0].Text;
    }

    // A plate is welded to a column, and another one bolted to that. Answers the bolts.
    static BoltGroup JoinPlates(int column) {
        int plate = CreateBeam("PL10*200", new Point(220, -9000, 500), new Point(220, -9000, 900));
        int cover = CreateBeam("PL10*200", new Point(220, -9010, 500), new Point(220, -9010, 900));
        var weld = new Weld { SizeAbove = 5, TypeAbove = 10, Reference = "all around", Around = 1, ConnectAssemblies = 1 };
        weld.Head.Type = 8;
        weld.Main.Object.Id = column;
        weld.Secondary.Object.Id = plate;
        Must(dotExportCreateWeld(ref weld), "weld");

        var shape = new BoltShape { XCount = 1, X = new double[100], YCount = 1, Y = new double[100] };
        shape.X[0] = 200;
        shape.Y[0] = 100;
        var bolts = new BoltGroup { Size = 20, Tolerance = 2, Standard = "7990", CutLength = 100, HasBolts = 1, HoleType = 1,
                                    WashersAndNuts = new[] { 0, 0, 1, 1, 0 },
                                    First = new Point(220, -9005, 600), Second = new Point(220, -9005, 900) };
        bolts.Head.Type = 15;
        bolts.BoltedTo.Id = plate;
        bolts.ToBeBolted.Id = cover;
        Must(dotExportCreateBoltGroup(ref shape, ref bolts), "bolt");

        bolts.Size = 24;
        Must(dotExportModifyBoltGroup(ref shape, ref bolts), "change the bolts");
        var read = new BoltGroup();
        read.Head = bolts.Head;
        Must(dotExportSelectBoltGroup(ref shape, ref read), "read the bolts");
        var readWeld = new Weld { Head = weld.Head };
        Must(dotExportSelectWeld(ref readWeld), "read the weld");
        Tell("{0} bolts M{1} of {2}, weld a{3} {4}", read.PositionCount, read.Size, read.Standard, readWeld.SizeAbove, readWeld.Reference);
        return bolts;
    }

    static int Connect(int column, int beam) {  // with an end plate of 15 mm
        dotExportInitializeComponentStacks();
        var thickness = new ComponentAttribute { Name = "tpl1", Type = 1, Double = 15 };
        Must(dotExportAddComponentAttributeToStack(ref thickness), "set the thickness");
        var joint = new Component { Number = 101, Main = column, SecondaryCount = 1, Secondaries = new int[10], UpType = 99, Group = -100 };
        joint.Head.Type = 24;
        joint.Secondaries[0] = beam;
        Must(dotExportCreateComponent(ref joint), "connect");
        var read = new Component { Head = joint.Head };
        Must(dotExportSelectComponent(ref read), "read the connection");
        Tell("connection {0} of {1} part, status {2}", read.Number, read.SecondaryCount, read.Status);
        return joint.Head.Object.Id;
    }

    static int CountMembers(int part) {  // of its assembly, beside its main part
        var assembly = new Assembly();
        assembly.Member.Id = part;
        Must(dotExportSelectAssembly(ref assembly), "find the assembly");
        return assembly.SecondaryCount;
    }

    static void JoinParts() {
        int column = CreateBeam("HEA240", new Point(0, -9000, 0), new Point(0, -9000, 4000));
        int beam = CreateBeam("IPE400", new Point(0, -9000, 3000), new Point(6000, -9000, 3000), 1);
        var bolts = JoinPlates(column);
        Connect(column, beam);
        Tell("{0} part hangs on the column, {1} on the beam", CountMembers(column), CountMembers(beam));
        Must(dotExportDeleteObject(ref bolts.Head.Object), "delete the bolts");
        Must(dotExportCommitChanges("a joined frame"), "commit");
        var shape = new BoltShape();
        if (dotExportSelectBoltGroup(ref shape, ref bolts) != 0) throw new Exception("The bolts are still there");
    }

    static int Reinforce(int beam) {  // with stirrups: five spaces of 100 mm, then ten of 250
        var corners = new[] { new Point(0, -150, -250), new Point(0, 150, -250), new Point(0, 150, 250), new Point(0, -150, 250),
                              new Point(0, -150, -250) };
        var given = new RebarGroup { Exclude = 1, PolygonCount = 1, PointCount = 5, X = new double[990], Y = new double[990], Z = new double[990],
                                     SpacingType = 1, SpacingCount = 15, Repeats = new int[99], Spacings = new double[99], Kind = 1,
                                     Start = new Point(0, -15000, 0), End = new Point(6000, -15000, 0) };
        for (int i = 0; i < 5; ++i) {
            given.X[i] = corners[i].X;
            given.Y[i] = corners[i].Y - 15000;
            given.Z[i] = corners[i].Z;
        }
        given.Repeats[0] = 5;
        given.Spacings[0] = 100;
        given.Repeats[1] = 10;
        given.Spacings[1] = 250;
        given.Base.Father.Id = beam;
        given.Base.Size = "8";
        given.Base.Grade = "A500HW";
        given.Base.Name = "STIRRUP";
        given.Base.Prefix = "S";
        given.Base.StartNumber = 1;
        given.Base.OnPlaneCount = 1;
        given.Base.OnPlaneOffsets = new double[99];
        given.Base.OnPlaneOffsets[0] = 25;
        Must(dotExportCreateRebarGroup(ref given), "reinforce");
        var read = new RebarGroup();
        read.Base.Head = given.Base.Head;
        Must(dotExportSelectRebarGroup(ref read), "read the stirrups");
        bool isEqual = read.Base.Father.Id == beam && read.Base.Size == given.Base.Size && read.Base.OnPlaneOffsets[0] == 25 &&
                       read.PointCount == 5 && read.Y[1] == given.Y[1] && read.End.Equals(given.End) && read.Spacings[1] == 250;
        Tell("{0} {1} with {2} spaces {3}", read.Base.Name, read.Base.Size, read.SpacingCount, isEqual ? "as given" : "differs");
        return read.Base.Head.Object.Id;
    }

    static void PutLoadOn(int beam) {
        var group = new LoadGroup { Name = "SNOW", Direction = 3, Kind = 1 };
        Must(dotExportCreateLoadGroup(ref group), "create a load group");
        var load = new Load { PrimaryAxis = new Point(1, 0, 0), Reach = new Point(50, 50, 50), Group = group.Head.Object };
        load.Head.Type = 19;
        load.AttachedTo.Id = beam;
        var values = new LoadValues { Count = 2, X = new double[99], Y = new double[99], Z = new double[99], Form = 1002,
                                      First = new Point(0, 0, -12), Second = new Point(0, 0, -4) };
        values.X[1] = 6000;
        values.Y[0] = values.Y[1] = -15000;
        Must(dotExportCreateLoad(ref load, ref values), "put a load on the beam");
        var read = new Load { Head = load.Head };
        var readValues = new LoadValues();
        Must(dotExportSelectLoad(ref read, ref readValues), "read the load");
        bool isEqual = read.AttachedTo.Id == beam && read.Group.Id == group.Head.Object.Id && readValues.X[1] == 6000 &&
                       readValues.First.Equals(values.First) && readValues.Second.Equals(values.Second);
        Tell("line load of {0} to {1} N/mm {2}", -readValues.First.Z, -readValues.Second.Z, isEqual ? "as given" : "differs");
    }

    static void PlanWorkOn(int beam) {
        var given = new Task { Name = "Pour the beam", Contractor = "Concrete Ltd", IsCritical = 1, PlannedStart = 1700000000, PlannedWork = 7.5 };
        Must(dotExportCreateTask(ref given), "create a task");
        var objects = new TaskObjects { Task = given.Head, Count = 1, Objects = new int[2048] };
        objects.Objects[0] = beam;
        Must(dotExportTaskObjectAttach(ref objects), "give the beam to the task");
        var read = new Task { Head = given.Head };
        Must(dotExportSelectTask(ref read), "read the task");
        bool isEqual = read.Contractor == given.Contractor && read.IsCritical == 1 && read.PlannedStart == given.PlannedStart;
        Tell("{0}: {1} hours {2}", read.Name, read.PlannedWork, isEqual ? "as given" : "differs");
    }

    // A plug-in hears of the command by which the user picks, and shows what it would make.
    static readonly EventHandler heard = (className, method, parameter) => {
        var command = new CommandName();
        if (method != "OnDMCommandStarted" || dotExportGetCommandName(ref command) == 0) return -1;
        var line = new ShapeLine { Count = 2, Points = new Point[99], Direction = new Point(0, 0, 500) };
        line.Points[1] = new Point(3000, 0, 0);
        var shapes = new Polymeshes { Client1 = 2 };
        Must(dotExportDMGetPreviewPolylinePolymeshForCreation(0, ref line, ref shapes), "make a preview");
        var list = new PointList { Client1 = 2 };
        Must(dotImportPointListHandler(ref list), "read the preview");
        Tell("{0} {1}: a preview with {2} corners", command.Name, command.Parameter, list.Count);
        return 0;
    };

    static void WorkOnConcrete() {
        int beam = CreateBeam("600*400", new Point(0, -15000, 0), new Point(6000, -15000, 0), 0, "C25/30");
        Reinforce(beam);
        PutLoadOn(beam);
        PlanWorkOn(beam);
        Must(dotExportCommitChanges("a concrete beam"), "commit");
        vgSetDotNetHost(heard);
        Must(dotExportDasStartCommand("ailPickUserInput", "PICK_TWO_POSITIONS", IntPtr.Zero), "ask for two positions");
        vgSetDotNetHost(null);
    }

    static void Main() {
        var folder = StartWithModel("Beams");

        int last = 0;
        for (int i = 0; i < 1200; ++i) {
            double x = i % 40 * 7000, y = i / 40 * 3000;
            last = CreateBeam("HEA300", new Point(x, y, 0), new Point(x + 6000, y, 0), 1);
        }
        var comment = new Property { Name = "comment", Type = 2, Id = last, Text = "the last one" };
        Must(dotExportSetProperty(ref comment), "write the comment");
        Must(dotExportCommitChanges(null), "commit");

        var save = new SaveOperation { Operation = 0 };
        Must(dotExportSaveOperation(ref save), "save");
        var open = new SaveOperation { Operation = 1, Folder = Path.Combine(folder, "Beams") };
        Must(dotExportSaveOperation(ref open), "open the model again");

        bool isThere = false;
        int count = CountBeams(row => isThere |= row.Id == last);
        Tell("{0} beams, \"{1}\" {2}", count, ReadComment(last), isThere ? "among them" : "is missing");
        JoinParts();
        WorkOnConcrete();
        Directory.Delete(folder, true);
    }
}
