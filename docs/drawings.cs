// A .NET program that makes a drawing, draws and writes in it before the user's eyes, reads and lists that, and prints it.
//
//     mcs docs/drawings.cs docs/session.cs -out:drawings.exe
//     LD_LIBRARY_PATH=build/run/bin mono drawings.exe
//
// The functions and their records stand in src/openapi/drawings/; object_handler.h there tells what holds for all of them. docs/client.cs does
// the same for the model.

using System;
using System.IO;
using System.Runtime.InteropServices;
using System.Text;
using static Session;

static class Drawings {
    // --- What the system offers --------------------------------------------------------------------------

    [DllImport(library)] static extern uint dotGrExportDrawingHandler(ref Drawing drawing);
    [DllImport(library)] static extern uint dotGrExportDrawingHandlerHandler(ref Command command);
    [DllImport(library)] static extern uint dotGrExportLineHandler(ref Line line);
    [DllImport(library)] static extern uint dotGrExportTextHandler(ref Text text);
    [DllImport(library)] static extern uint dotGrExportEnumeratorHandler(ref Enumeration page);
    [DllImport(library)] static extern uint dotGrExportPrintDrawing(ref Print print);

    [StructLayout(LayoutKind.Sequential)]
    public struct Line {
        public DrawingHead Head;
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
        public DrawingHead Head;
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

    // --- What the program does ---------------------------------------------------------------------------

    static DrawingHead On(int drawing, Request request, int id = 0) {
        var head = new DrawingHead { Query = (int)request };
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
        var folder = StartWithModel("Hall");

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
