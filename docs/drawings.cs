// A .NET program that makes a drawing, draws and writes in it before the user's eyes, reads and lists that, and prints it.
//
//     mcs docs/drawings.cs -out:drawings.exe
//     LD_LIBRARY_PATH=build/run/bin mono drawings.exe
//
// The functions and their records stand in src/openapi/drawings/; object_handler.h there tells what holds for all of them. docs/client.cs does
// the same for the model.

using System;
using System.IO;
using System.Runtime.InteropServices;
using System.Text;

static class Drawings {
    const string library = "vorskgirdex_application";

    // --- What the system offers --------------------------------------------------------------------------

    [DllImport(library)] static extern int applSetApplicationLanguage(string name);
    [DllImport(library)] static extern int application_init(int count, string[] arguments);
    [DllImport(library)] static extern int vgGetAvailableEnvironments(out StringList names, out StringList paths, IntPtr common);
    [DllImport(library)] static extern int vgDoLogin(string environmentFile, string roleFile, string modelFolder);
    [DllImport(library)] static extern int dotExportCreateEmptyModel(ref NewModel model);
    [DllImport(library)] static extern uint dotGrExportDrawingHandler(ref Drawing drawing);
    [DllImport(library)] static extern uint dotGrExportDrawingHandlerHandler(ref Command command);
    [DllImport(library)] static extern uint dotGrExportLineHandler(ref Line line);
    [DllImport(library)] static extern uint dotGrExportTextHandler(ref Text text);
    [DllImport(library)] static extern uint dotGrExportEnumeratorHandler(ref Enumeration page);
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
        public Point(double x, double y) { X = x; Y = y; Z = 0; }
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
    public struct Line {
        public Head Head;
        public Visibility Visibility;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string File;
        public int LineType, Colour;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] string reserved;
        public Arrow Arrow;
        public Point Start, End;
        public double Bulge;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Text {
        public Head Head;
        public Point Position;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 500)] public byte[] Content;  // UTF-8, as all texts
        int gap;
        public double ContentHeight;
        public int LineCount, gap2;
        public int Placing, gap3;  // 1: at its position
        public Point PlacingPoint, PlacingStart, PlacingEnd;
        public Visibility Visibility;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string File;
        public int Colour, gap4;
        public double Height;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string Font;
        public int Italic, Bold, Underlined, gap5;
        public double Angle;
        public int Setting, gap6;
        public int Frame, FrameColour;
        public double FrameHeight, FrameWidth, PlacingAngle;
        public Point FramePoint;
        double reserved;
        public Arrow Arrow;
        public int PreferredPlacing, gap7;
        public int IsFree, gap8;
        public double Minimum, Margin;
        public int Quarter1, Quarter2, Quarter3, Quarter4;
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

    // --- What the program does ---------------------------------------------------------------------------

    [DllImport("libc")] static extern int dup(int file);
    [DllImport("libc")] static extern long write(int file, byte[] bytes, long count);
    static int console;  // the system's log takes the place of standard output

    static void Tell(string format, params object[] values) {
        var bytes = Encoding.UTF8.GetBytes(string.Format(format, values) + "\n");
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

    static Head On(int drawing, Request request, int id = 0) {
        var head = new Head { Query = (int)request };
        head.Object.Id = id;
        head.Drawing.Id = drawing;
        head.View.Id = sheet;
        return head;
    }

    static int AddLine(int drawing, Point from, Point to) {
        var line = new Line { Head = On(drawing, Request.Insert), Start = from, End = to, LineType = 1, Colour = 155 };
        Must(dotGrExportLineHandler(ref line) != 0, "draw a line");
        return line.Head.Object.Id;
    }

    static int AddText(int drawing, Point at, string words) {
        var text = new Text { Head = On(drawing, Request.Insert), Position = at, Content = new byte[500], Placing = 1, PreferredPlacing = 1,
                              Colour = 155, Height = 5, Font = "romsim", Frame = 1, FrameColour = 155 };
        Encoding.UTF8.GetBytes(words, 0, words.Length, text.Content, 0);
        Must(dotGrExportTextHandler(ref text) == 0, "write a text");
        return text.Head.Object.Id;
    }

    static void Run(int query, int value, string deed) {
        var command = new Command { Query = query, Value1 = value };
        Must(dotGrExportDrawingHandlerHandler(ref command) != 0, deed);
    }

    static void Main() {
        var folder = Path.Combine(Path.GetTempPath(), "Drawings from dotnet " + Guid.NewGuid().ToString("N"));
        Directory.CreateDirectory(folder);
        Login();
        var model = new NewModel { Folder = folder, Name = "Hall" };
        Must(dotExportCreateEmptyModel(ref model) != 0, "create a model");

        var drawing = new Drawing { Query = (int)Request.Insert, Type = 1, Name = "Site", Title1 = "Foundations", Dates = new int[9] };
        Must(dotGrExportDrawingHandler(ref drawing) == 0, "make a drawing");
        Run(103, drawing.Id, "open it");
        int id = AddLine(drawing.Id, new Point(20, 20), new Point(180, 20));
        int note = AddText(drawing.Id, new Point(20, 30), "Prüfen vor dem Guß");

        var line = new Line { Head = On(drawing.Id, Request.Select, id) };
        Must(dotGrExportLineHandler(ref line) != 0, "read the line");
        line.Colour = 160;
        line.Head.Query = (int)Request.Modify;
        Must(dotGrExportLineHandler(ref line) != 0, "colour the line");
        Run(202, 2, "save and close it");

        // From now on the drawing is closed, and is read all the same.
        line = new Line { Head = On(drawing.Id, Request.Select, id) };
        var text = new Text { Head = On(drawing.Id, Request.Select, note), Content = new byte[500] };
        Must(dotGrExportLineHandler(ref line) != 0 && dotGrExportTextHandler(ref text) == 0, "read it again");
        Tell("{0} {1} \"{2}\": a line of {3} mm, colour {4}, and \"{5}\"", drawing.Key, drawing.Name, drawing.Title1, line.End.X - line.Start.X,
             line.Colour, Encoding.UTF8.GetString(text.Content).TrimEnd('\0'));

        var page = new Enumeration { Kind = 2, Client1 = 1 };
        page.Parent.Id = sheet;
        page.Drawing.Id = drawing.Id;
        do {
            Must(dotGrExportEnumeratorHandler(ref page) != 0, "list what stands on the sheet");
            for (int i = 0; i < page.Count; ++i) Tell("type {0}: {1}", page.Types[i], page.Ids[i] == id ? "the line" : "the text");
            page.Start += page.Count;
        } while (page.More != 0);

        var print = new Print { Drawing = drawing.Id, Device = "PDF, A3", Copies = 1, File = Path.Combine(folder, "site.pdf") };
        Must(dotGrExportPrintDrawing(ref print) != 0, "print it");
        Tell("{0}", File.ReadAllText(print.File).Substring(0, 4));
        Directory.Delete(folder, true);
    }
}
