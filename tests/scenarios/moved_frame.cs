// Moves a frame part by part, as one call changes one part, and tells after each commit whether its beams are joined as before.

using System;
using System.Linq;
using System.Runtime.InteropServices;
using static Session;

static class MovedFrame {
    [DllImport(library)] static extern int dotExportCommitChanges(string comment);
    [DllImport(library)] static extern int dotExportCreatePart(ref Contour points, ref Part part);
    [DllImport(library)] static extern int dotExportSelectPart(ref Contour points, ref Part part);
    [DllImport(library)] static extern int dotExportModifyPart(ref Contour points, ref Part part);
    [DllImport(library)] static extern int dotExportGetProperties(ref Client.PropertyQuery query);
    [DllImport(library)] static extern int vgRunScriptLine(string line, IntPtr print);

    static int Beam(string profile, Point from, Point to, int rotation = 0) {
        var points = new Contour { Count = 2, X = new double[99], Y = new double[99], Z = new double[99] };
        points.X[0] = from.X; points.Y[0] = from.Y; points.Z[0] = from.Z;
        points.X[1] = to.X; points.Y[1] = to.Y; points.Z[1] = to.Z;
        var beam = new Part { Profile = profile, Rotation = rotation, Material = "S235JR", Name = "BEAM", Class = "3" };
        beam.Head.Type = 1;
        Must(dotExportCreatePart(ref points, ref beam), "create a beam");
        return beam.Head.Object.Id;
    }

    static void Move(int id, double dx, double dz = 0) {  // its foot stays on the ground
        var points = new Contour();
        var part = new Part();
        part.Head.Object.Id = id;
        Must(dotExportSelectPart(ref points, ref part), "read a part");
        for (int i = 0; i < points.Count; ++i) {
            points.X[i] += dx;
            if (points.Z[i] > 0) points.Z[i] += dz;
        }
        Must(dotExportModifyPart(ref points, ref part), "move a part");
    }

    static double Height(int id) {
        var points = new Contour();
        var part = new Part();
        part.Head.Object.Id = id;
        Must(dotExportSelectPart(ref points, ref part), "read a part");
        return points.Z[0];
    }

    static double Length(int id) {
        var query = new Client.PropertyQuery { Names = new Client.Text80[10], Type = 1, Mode = 1, Id = id, Count = 1 };
        query.Names[0].Text = "LENGTH";
        Must(dotExportGetProperties(ref query), "read the length");
        return query.Doubles[0];
    }

    static void Main() {
        StartWithModel("Frame");
        int column = Beam("HEA400", new Point(0, 0, 0), new Point(0, 0, 4000));
        var parts = new[] { column, Beam("IPE300", new Point(0, -3000, 3000), new Point(0, 0, 3000)),
                            Beam("IPE300", new Point(0, 0, 3000), new Point(0, 3000, 3000)) };
        int post = Beam("HEA160", new Point(25000, 0, 0), new Point(25000, 0, 3800));
        var girders = new[] { Beam("IPE300", new Point(20000, 0, 3650), new Point(25000, 0, 3650)),
                              Beam("IPE300", new Point(25000, 0, 3650), new Point(30000, 0, 3650)) };
        dotExportCommitChanges("build");
        foreach (var line in new[] { "action SelectAll", "action AutoConnection", "push diaAutoConnection connect" })
            Must(vgRunScriptLine(line, IntPtr.Zero), line);
        Func<string> lengths = () => string.Join(" and ", parts.Skip(1).Select(id => Length(id).ToString("0")));
        Tell("built: {0}", lengths());
        foreach (var order in new[] { "012", "120", "102" }) {
            foreach (char place in order) Move(parts[place - '0'], 800);
            dotExportCommitChanges("one commit for all");
            Tell("{0} at once: {1}", order, lengths());
            foreach (char place in order) {
                Move(parts[place - '0'], -800);
                dotExportCommitChanges("one for each");
            }
            Tell("and back one by one: {0}", lengths());
        }
        Move(post, 0, -400);
        Move(girders[0], 0, -400);
        dotExportCommitChanges("a post that leaves one of its girders above it");
        Tell("lowered: {0}", string.Join(" and ", girders.Select(id => Length(id).ToString("0"))));
        var posts = new[] { Beam("HEA160", new Point(40000, 0, 0), new Point(40000, 0, 3000)),
                            Beam("HEA160", new Point(45000, 0, 0), new Point(45000, 0, 3000)) };
        int girder = Beam("IPE240", new Point(40000, 0, 2880), new Point(45000, 0, 2880));
        dotExportCommitChanges("a girder between posts");
        foreach (var line in new[] { "action SelectAll", "action AutoConnection", "push diaAutoConnection connect" })
            vgRunScriptLine(line, IntPtr.Zero);
        Tell("girder: {0:0}", Length(girder));
        foreach (int id in posts) Move(id, 0, 500);
        Move(girder, 6000, 500);
        dotExportCommitChanges("higher posts, and the girder leaves them");
        Tell("beside its higher posts: {0:0}", Length(girder));
        var rafters = new[] { Beam("IPE300", new Point(60000, 0, 3000), new Point(65000, 0, 3000), 1),
                              Beam("IPE300", new Point(60000, 5000, 3000), new Point(65000, 5000, 3000), 1) };
        int purlin = Beam("IPE120", new Point(62000, 0, 3210), new Point(62000, 5000, 3210), 1);
        dotExportCommitChanges("a purlin on two rafters");
        foreach (var line in new[] { "action SelectAll", "action AutoConnection", "push diaAutoConnection connect" })
            vgRunScriptLine(line, IntPtr.Zero);
        foreach (int id in rafters) Move(id, 0, 200);
        dotExportCommitChanges("both are raised");
        Tell("purlin at {0:0}", Height(purlin));
        Move(column, 2000);  // and then something fails
        Must(vgRunScriptLine("action Undo", IntPtr.Zero), "take back what isn't committed");
        Tell("taken back: {0}", lengths());
    }
}
