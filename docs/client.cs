// A .NET program that loads VorskGirdex, makes a model of 1,200 beams and reads it again.
//
//     mcs docs/client.cs -out:client.exe
//     LD_LIBRARY_PATH=build/run/bin mono client.exe
//
// The functions and their records stand in src/openapi/model/; record.h there tells what holds for all of them.

using System;
using System.IO;
using System.Runtime.InteropServices;
using System.Text;

static class Client {
    const string library = "vorskgirdex_application";

    // --- What the system offers --------------------------------------------------------------------------

    [DllImport(library)] static extern int applSetApplicationLanguage(string name);
    [DllImport(library)] static extern int application_init(int count, string[] arguments);
    [DllImport(library)] static extern int vgGetAvailableEnvironments(out StringList names, out StringList paths, IntPtr common);
    [DllImport(library)] static extern int vgDoLogin(string environmentFile, string roleFile, string modelFolder);
    [DllImport(library)] static extern int dotExportCreateEmptyModel(ref NewModel model);
    [DllImport(library)] static extern int dotExportSaveOperation(ref SaveOperation operation);
    [DllImport(library)] static extern int dotExportCommitChanges(string comment);
    [DllImport(library)] static extern int dotExportCreatePart(ref Contour points, ref Part part);
    [DllImport(library)] static extern int dotExportSelectPart(ref Contour points, ref Part part);
    [DllImport(library)] static extern int dotExportSetProperty(ref Property property);
    [DllImport(library)] static extern int dotExportGetProperties(ref PropertyQuery query);
    [DllImport(library)] static extern int dotExportEnumerateObjects(ref Enumeration enumeration);

    [StructLayout(LayoutKind.Sequential)]
    struct StringList {
        public int Count;
        public IntPtr Items;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Identifier {
        public int Id, Second;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 64)] public string Guid;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Head {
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
        public Head Head;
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
    public struct NewModel {
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 1024)] public string Folder;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 276)] public string Name;
        public int Shared;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct SaveOperation {
        public int Operation;  // 0 save, 1 open the folder
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 1024)] public string Folder;
    }

    // --- What the program does ---------------------------------------------------------------------------

    [DllImport("libc")] static extern int dup(int file);
    [DllImport("libc")] static extern long write(int file, byte[] bytes, long count);
    static int console;  // the system's log takes the place of standard output

    static void Print(string format, params object[] values) {
        var bytes = Encoding.UTF8.GetBytes(string.Format(format, values) + "\n");
        write(console, bytes, bytes.Length);
    }

    static void Must(int answer, string deed) {
        if (answer == 0) throw new Exception("Could not be done: " + deed);
    }

    static void Login() {
        console = dup(1);
        applSetApplicationLanguage("ENGLISH");
        application_init(0, new string[0]);
        StringList names, paths;
        vgGetAvailableEnvironments(out names, out paths, IntPtr.Zero);
        Must(paths.Count, "find an environment");
        Must(vgDoLogin(Marshal.PtrToStringAnsi(Marshal.ReadIntPtr(paths.Items)), "", null), "log in");
    }

    static int CreateBeam(double x, double y) {
        var points = new Contour { Count = 2, X = new double[99], Y = new double[99], Z = new double[99] };
        points.X[0] = x;
        points.X[1] = x + 6000;
        points.Y[0] = points.Y[1] = y;
        var beam = new Part { Profile = "HEA300", Material = "S235JR", Name = "BEAM", Class = "3", PartPrefix = "P", PartStartNumber = 1,
                              AssemblyPrefix = "A", AssemblyStartNumber = 1 };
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
            Print("{0} beams from {1} on", page.Count, page.Start);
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

    static void Main() {
        var folder = Path.Combine(Path.GetTempPath(), "Beams from dotnet " + Guid.NewGuid().ToString("N"));
        Directory.CreateDirectory(folder);
        Login();
        var model = new NewModel { Folder = folder, Name = "Beams" };
        Must(dotExportCreateEmptyModel(ref model), "create a model");

        int last = 0;
        for (int i = 0; i < 1200; ++i) last = CreateBeam(i % 40 * 7000, i / 40 * 3000);
        var comment = new Property { Name = "comment", Type = 2, Id = last, Text = "the last one" };
        Must(dotExportSetProperty(ref comment), "write the comment");
        Must(dotExportCommitChanges(null), "commit");

        var save = new SaveOperation { Operation = 0 };
        Must(dotExportSaveOperation(ref save), "save");
        var open = new SaveOperation { Operation = 1, Folder = Path.Combine(folder, "Beams") };
        Must(dotExportSaveOperation(ref open), "open the model again");

        bool isThere = false;
        int count = CountBeams(row => isThere |= row.Id == last);
        Print("{0} beams, \"{1}\" {2}", count, ReadComment(last), isThere ? "among them" : "is missing");
        Directory.Delete(folder, true);
    }
}
