// What the .NET programs of this folder share: how one loads the system and tells what it has done, and the records that several of them
// hand over. Each is compiled together with this file.

using System;
using System.IO;
using System.Runtime.InteropServices;
using System.Text;

static class Session {
    public const string library = "vorskgirdex_application";

    [DllImport(library)] static extern int applSetApplicationLanguage(string name);
    [DllImport(library)] static extern int application_init(int count, string[] arguments);
    [DllImport(library)] static extern int vgGetAvailableEnvironments(out StringList names, out StringList paths, IntPtr common);
    [DllImport(library)] static extern int vgDoLogin(string environmentFile, string roleFile, string modelFolder);
    [DllImport(library)] static extern int dotExportCreateEmptyModel(ref NewModel model);
    [DllImport("libc")] static extern int dup(int file);
    [DllImport("libc")] static extern int dup2(int file, int place);
    [DllImport("libc")] static extern long write(int file, byte[] bytes, long count);
    static int console;  // the system's log takes the place of standard output

    public static void Tell(string format, params object[] values) {
        var bytes = Encoding.UTF8.GetBytes(string.Format(format, values) + "\n");
        write(console, bytes, bytes.Length);
    }

    public static void Must(bool done, string deed) {
        if (!done) throw new Exception("Could not be done: " + deed);
    }
    public static void Must(int answer, string deed) { Must(answer != 0, deed); }

    // Logs in and makes a model. Answers the folder that holds it: a new one, for the program to delete.
    public static string StartWithModel(string name) {
        console = dup(1);
        int errors = dup(2);
        applSetApplicationLanguage("ENGLISH");
        application_init(0, new string[0]);
        dup2(errors, 2);  // exceptions of the program are its own, not the system's
        StringList names, paths;
        vgGetAvailableEnvironments(out names, out paths, IntPtr.Zero);
        Must(paths.Count, "find an environment");
        Must(vgDoLogin(Marshal.PtrToStringAnsi(Marshal.ReadIntPtr(paths.Items)), "", null), "log in");
        var folder = Path.Combine(Path.GetTempPath(), "Model from dotnet " + Guid.NewGuid().ToString("N"));
        Directory.CreateDirectory(folder);
        var model = new NewModel { Folder = folder, Name = name };
        Must(dotExportCreateEmptyModel(ref model), "create a model");
        return folder;
    }

    [StructLayout(LayoutKind.Sequential)]
    struct StringList {
        public int Count;
        public IntPtr Items;
    }

    [StructLayout(LayoutKind.Sequential)]
    struct NewModel {
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 1024)] public string Folder;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 276)] public string Name;
        public int Shared;
    }

    // --- Records -----------------------------------------------------------------------------------------

    [StructLayout(LayoutKind.Sequential)]
    public struct Identifier {
        public int Id, Second;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 64)] public string Guid;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Point {
        public double X, Y, Z;
        public Point(double x, double y, double z = 0) { X = x; Y = y; Z = z; }
        public override string ToString() { return string.Format("{0}, {1}, {2}", X, Y, Z); }
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct ModelHead {
        public Identifier Object;
        public int Type;  // 1: a beam
        int reserved1, reserved2, reserved3;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string Label;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct DrawingHead {
        public Identifier Object, Drawing, View;
        public int Type, Query, Result, Client1, Client2, Uncommitted;
    }

    public enum Request { Delete, Insert, Modify, Select }  // the query of a record of drawings
    public const int sheet = -55;                           // as a view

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
        public int Form;  // 0 beam, 3 pad footing, 4 column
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
    public struct BoltShape {
        public int XCount;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 100)] public double[] X;
        public int YCount;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 100)] public double[] Y;
        public double Count, Diameter;  // of a circle
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct BoltGroup {
        public ModelHead Head;  // 15: an array
        public double Size;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string Standard;
        public int Site, ThreadInMaterial;
        public double StudLength, CutLength, ExtraLength;
        public int Shape;
        public double Tolerance;
        public int HoleType;
        public double SlotX, SlotY;
        public int RotateSlots;
        public double PlaneOffset, DepthOffset, RotationOffset;
        public int Plane, Depth, Rotation;
        public Point StartOffset, EndOffset;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 5)] public int[] WashersAndNuts;
        public int HasBolts;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 5)] public int[] Slotted;
        public Identifier BoltedTo, ToBeBolted;
        public int OtherCount;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 100)] public int[] Others;
        public Point First, Second;
        public int PositionCount;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 100)] public double[] X, Y, Z;
        public int ConnectAssemblies;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Assembly {
        public ModelHead Head;
        public Identifier Member;
        public int MainPart;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 41)] int[] reserved;
        public int Type, SecondaryCount;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 2048)] public int[] Secondaries;
        public int SubAssemblyCount;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 2048)] public int[] SubAssemblies;
        public int Father;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string Series;
        public int StartNumber;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string Name;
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
    public struct PointList {
        public int Position, Total, Count;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 50)] public Point[] Points;
        public int Client1, Client2;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Visibility {
        public int Request, State;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Arrow {
        public int Position, Type;
        public double Height, Width;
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
}
