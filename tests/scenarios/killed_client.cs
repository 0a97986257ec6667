// Reads in the session log why a profile was refused, commits posts one by one, and is killed before it has saved.

using System;
using System.Diagnostics;
using System.IO;
using System.Linq;
using System.Runtime.InteropServices;
using System.Threading;
using static Session;

static class KilledClient {
    [DllImport(library)] static extern int dotExportCommitChanges(string comment);
    [DllImport(library)] static extern int dotExportCreatePart(ref Contour points, ref Part part);

    static int Post(string profile, double x) {
        var points = new Contour { Count = 2, X = new double[99], Y = new double[99], Z = new double[99] };
        points.X[0] = points.X[1] = x;
        points.Z[1] = 3000;
        var post = new Part { Profile = profile, Material = "S235JR", Name = "POST", Class = "3" };
        post.Head.Type = 1;
        return dotExportCreatePart(ref points, ref post);
    }

    static void Main() {
        string folder = StartWithModel("Posts");
        Must(Post("HEA301", 0) == 0, "refuse a profile");
        string logs = Path.Combine(Environment.GetEnvironmentVariable("HOME"), ".local/state/vorskgirdex");
        Must(Directory.GetFiles(logs, "*.log").Any(log => File.ReadAllText(log).Contains("no such profile")), "tell why at once");
        for (int i = 0; i < 45; ++i) {
            Must(Post("HEA300", 1000 * i), "create a post");
            Must(dotExportCommitChanges(null), "commit it");
        }
        Thread.Sleep(1000);  // the autosave is written beside other work
        Tell("{0}", folder);
        Process.GetCurrentProcess().Kill();
    }
}
