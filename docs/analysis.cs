// A .NET program that works on an analysis model: reads its bars, members, nodes, sections, materials and loads, adds a node, changes a
// support and a release, calculates, and reads the results that the dialogs show. Each time these are what a handbook says.
//
//     mcs docs/analysis.cs docs/session.cs -out:analysis.exe
//     LD_LIBRARY_PATH=build/run/bin mono analysis.exe
//
// The functions and their records stand in src/openapi/analysis/; analysis_records.h there tells what holds for all of them. docs/client.cs
// does the same for the building model.

using System;
using System.Collections.Generic;
using System.IO;
using System.Runtime.InteropServices;
using System.Text;
using static Session;

static class Analysis {
    // --- What the system offers --------------------------------------------------------------------------

    [DllImport(library)] static extern int vgRunScriptLine(string line, IntPtr print);
    [DllImport(library)] static extern int dotExportCommitChanges(string comment);
    [DllImport(library)] static extern int dotExportDasStartAction(string name, string parameter);
    [DllImport(library)] static extern int DotAnalysisExportGetActiveAnalysisModel(ref Head head);
    [DllImport(library)] static extern int DotAnalysisExportSelectAnalysisModel(ref Model model);
    [DllImport(library)] static extern int DotAnalysisExportEnumeratorHandler(ref Page page);
    [DllImport(library)] static extern int DotAnalysisExportSelectAnalysisBar(ref Bar bar);
    [DllImport(library)] static extern int DotAnalysisExportSelectAnalysisMember(ref Member member);
    [DllImport(library)] static extern int DotAnalysisExportModifyAnalysisMember(ref Member member);
    [DllImport(library)] static extern int DotAnalysisExportSelectAnalysisNode(ref Node node);
    [DllImport(library)] static extern int DotAnalysisExportInsertAnalysisNode(ref Node node);
    [DllImport(library)] static extern int DotAnalysisExportModifyAnalysisNode(ref Node node);
    [DllImport(library)] static extern int DotAnalysisExportSelectAnalysisLoadGroup(ref LoadGroup group);
    [DllImport(library)] static extern int DotAnalysisExportSelectAnalysisDecomposedBarLoad(ref BarLoad load);
    [DllImport(library)] static extern int DotExportQueryAnalysisResult(ref Result result);

    enum Kind { Bar = 3, Member = 6, BarLoad = 8, Node = 24, LoadGroup = 36 }
    enum Value { BendingY = 5, MovedX = 11, ReactionX = 31 }

    [StructLayout(LayoutKind.Sequential)]
    public struct Head {
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string Model;
        public Identifier Object;
        public int Kind;
        public Identifier Owner;
        public int OwnerKind;
        public Identifier Owner2;
        public int Owner2Kind;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Model {
        public Head Head;
        public int CreationMethod;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string Filter;
        public int Method;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string Engine;
        public int Merge, IterationCount, IntegerSetting;
        public double IterationAccuracy;
        public int TransferValue, Status;  // 5: calculated
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string Problem;
        public int ResultsFrozen, PhysicalFrozen, SecondaryAutodetect;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string SecondaryFilter;
        public int SecondaryKeepAxis;
        public double DoubleSetting1, DoubleSetting2;
        public int CurvedMode, TwinProfiles, MemberAxisLocation, ReleaseByAutoJoint;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Page {
        public int More, Count, Type, Start;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 99)] public int[] Ids, Kinds;
        public int Kind;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string Model;
        public int First, Gap, Second, SubKind, Gap2, Gap3, MaterialClass, Client1, Client2;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Restraint {  // ux uy uz rx ry rz
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 6)] public int[] Codes;  // 0 fixed, 1 free, 2 spring
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 6)] public double[] Springs;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Label {
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string Prefix;
        public int Number;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Material {
        public Head Head;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string Name;
        public int Type;
        public double Density, Elasticity, Poisson, Thermal, Strength;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Section {
        public Head Head;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string Name;
        public int Flag;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 14)] public double[] Values;  // 0 area, 4 inertia about y
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct DesignCode {
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string Name;
        public Identifier Code;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Bar {
        public Head Head;
        public int Type, Value1, Gap;
        public Material Material;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string Profile, MaterialName;
        public double Value;
        public Point Direction;
        public int KeepsAxis;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string Text;
        public int Gap2;
        public Point Start, End, Up;
        public double Value2, Value3;
        public Label Label;
        public DesignCode DesignCode;
        public int MaterialType;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Member {
        public Head Head;
        public int Gap;
        public Material Material;
        public Label Label;
        public int Gap2;
        public Section StartSection;
        public Point Start;
        public Restraint StartRelease;
        public Section EndSection;
        public Point End;
        public Restraint EndRelease;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 4)] public double[] Values;
        public int ExtraFlag;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string ExtraText;
        public int Gap3;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 11)] public double[] ExtraValues;
        public DesignCode DesignCode;
        public int MaterialType;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Node {
        public Head Head;
        public int Gap;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 3)] public Point[] Frame;
        public Label Label;
        public int Gap2;
        public Point Position;
        public Restraint Support;
        public int IsInserted, IsSupported;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct LoadGroup {
        public Head Head;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 18)] public int[] Reserved;
        public int Type, Direction, Compatible;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 80)] public string Name;
        public int Incompatible;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct BarLoad {
        public Head Head;
        public Identifier ActsOn;
        public int Kind;
        public Identifier Load, Group;
        public int Component;  // 1 2 3 force along x y z, 4 5 6 moment
        public int IsConcentrated;
        public double Start, End, StartAt, EndAt;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct Result {
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 128)] public string Text;
        public int Kind, Object, LoadCase, PositionCount;
        public Point At;
        public double Tolerance, Number;
        public int Type;
        [MarshalAs(UnmanagedType.ByValTStr, SizeConst = 36)] public string Unit;
        [MarshalAs(UnmanagedType.ByValArray, SizeConst = 20)] public double[] X, Y, Z;
    }

    // --- What the program does ---------------------------------------------------------------------------

    static Head head;    // of the analysis model that the user works on

    // What a user would do: a column of 3 m with 10 kN at half its height, and an analysis model of both
    static void WorkAsAUser() {
        foreach (var line in new[] {
                     "action ColumnProperties", "set column_attrib profile IPE300", "set column_attrib bottom 0", "set column_attrib top 3000",
                     "push column_attrib apply", "action CreateColumn", "keyin 0,0", "key 27", "action PointLoadProperties",
                     "set diaLoadMPointLoad optmnu_load_group \"Live load\"", "set diaLoadMPointLoad loadm_Px_input 10",
                     "set diaLoadMPointLoad loadm_Pz_input 0", "push diaLoadMPointLoad apply", "action CreatePointLoad", "keyin 0,0,1500",
                     "key 27", "action SelectAll", "action AnalysisPartProperties",
                     "set analysis_part_column_dialog restraint_combination1 \"Support fixed\"", "push analysis_part_column_dialog ok",
                     "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok" })
            Must(vgRunScriptLine(line, IntPtr.Zero), line);
    }

    static List<int> ListAll(Kind kind) {
        var all = new List<int>();
        var page = new Page { Type = 3, Kind = (int)kind, Model = head.Model, Client1 = 1 };
        do {
            if (DotAnalysisExportEnumeratorHandler(ref page) == 0) break;  // there are none
            for (int i = 0; i < page.Count; ++i) all.Add(page.Ids[i]);
            page.Start += page.Count;
        } while (page.More != 0);
        return all;
    }

    static Head Of(int id) {
        var its = head;
        its.Object.Id = id;
        return its;
    }
    static Node ReadNode(int id) {
        var node = new Node { Head = Of(id) };
        Must(DotAnalysisExportSelectAnalysisNode(ref node), "read a node");
        return node;
    }
    static Node NodeAt(double height) { return ListAll(Kind.Node).ConvertAll(ReadNode).Find(node => node.Position.Z == height); }

    static void Describe() {
        foreach (int id in ListAll(Kind.Bar)) {
            var bar = new Bar { Head = Of(id) };
            Must(DotAnalysisExportSelectAnalysisBar(ref bar), "read a bar");
            Tell("bar {0}: {1} of {2} from {3} to {4}", bar.Label.Number, bar.Profile, bar.Material.Name, bar.Start, bar.End);
        }
        foreach (int id in ListAll(Kind.Member)) {
            var member = new Member { Head = Of(id) };
            Must(DotAnalysisExportSelectAnalysisMember(ref member), "read a member");
            Tell("member {0}: {1:0} mm², E {2:0} N/mm²", member.Label.Number, member.StartSection.Values[0], member.Material.Elasticity);
        }
        foreach (int id in ListAll(Kind.Node)) {
            var node = ReadNode(id);
            Tell("node {0}: {1}{2}", node.Label.Number, node.Position, node.IsSupported != 0 ? ", supported" : "");
        }
        foreach (int id in ListAll(Kind.BarLoad)) {
            var load = new BarLoad { Head = Of(id) };
            Must(DotAnalysisExportSelectAnalysisDecomposedBarLoad(ref load), "read a load");
            var group = new LoadGroup { Head = Of(load.Group.Id) };
            Must(DotAnalysisExportSelectAnalysisLoadGroup(ref group), "read a load group");
            if (group.Name == "Live load") Tell("{0}: {1} N along {2} at {3} mm", group.Name, load.Start, "xyz"[load.Component - 1], load.StartAt);
        }
    }

    static void Calculate() {
        Must(vgRunScriptLine("answer qualified 1", IntPtr.Zero), "confirm that the user is a qualified engineer");
        Must(dotExportDasStartAction("RunAnalysis", null), "start the calculation");
        var model = new Model { Head = head };
        Must(DotAnalysisExportSelectAnalysisModel(ref model), "read the model");
        if (model.Status != 5) throw new Exception("No results: " + model.Problem);
    }

    static double ResultOf(Kind kind, int id, Value value, double height, ref string unit) {
        int group = ListAll(Kind.LoadGroup).Find(one => {
            var its = new LoadGroup { Head = Of(one) };
            return DotAnalysisExportSelectAnalysisLoadGroup(ref its) != 0 && its.Name == "Live load";
        });
        var result = new Result { Kind = (int)kind, Object = id, LoadCase = group, Type = (int)value, At = new Point { Z = height } };
        Must(DotExportQueryAnalysisResult(ref result), "read a result");
        unit = result.Unit;
        return result.Number;
    }
    static void Report(string what) {
        string mm = "", moment = "";
        double moved = ResultOf(Kind.Node, NodeAt(3000).Head.Object.Id, Value.MovedX, 3000, ref mm), most = 0;
        foreach (int member in ListAll(Kind.Member))
            foreach (double height in new double[] { 0, 1500, 3000 })
                most = Math.Max(most, Math.Abs(ResultOf(Kind.Member, member, Value.BendingY, height, ref moment)));
        Tell("{0}: the top moves by {1:0.000} {2}, the greatest moment is {3:0} {4}", what, moved, mm, most, moment);
    }

    static void Main() {
        var folder = StartWithModel("Column");
        WorkAsAUser();

        Must(DotAnalysisExportGetActiveAnalysisModel(ref head), "find the active analysis model");
        var model = new Model { Head = head };
        Must(DotAnalysisExportSelectAnalysisModel(ref model), "read the model");
        head.Model = model.Head.Model;
        Tell("{0}, calculated by {1}", head.Model, model.Engine);
        Describe();
        Calculate();
        Report("cantilever");

        var middle = new Node { Head = head, Position = new Point { Z = 1500 } };
        Must(DotAnalysisExportInsertAnalysisNode(ref middle), "add a node");
        var top = NodeAt(3000);
        top.IsSupported = 1;
        top.Support.Codes = new[] { 0, 1, 1, 1, 1, 1 };
        Must(DotAnalysisExportModifyAnalysisNode(ref top), "hold the top");
        Must(dotExportCommitChanges("held at the top"), "commit");
        Tell("{0} members", ListAll(Kind.Member).Count);
        Calculate();
        Report("held at the top");

        foreach (int id in ListAll(Kind.Member)) {
            var member = new Member { Head = Of(id) };
            Must(DotAnalysisExportSelectAnalysisMember(ref member), "read a member");
            if (member.Start.Z != 0) continue;
            member.StartRelease.Codes[4] = 1;
            Must(DotAnalysisExportModifyAnalysisMember(ref member), "release its foot");
        }
        Must(dotExportCommitChanges("hinged at the foot"), "commit");
        Calculate();
        Report("hinged at the foot");
        Directory.Delete(folder, true);
    }
}
