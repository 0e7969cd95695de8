using System.Diagnostics;
using Orvane.Peer;
using Orvane.Service;
using Orvane.Testing;
using Orvane.Wire;

namespace Orvane.Bench;

/// <summary>Opening a table file: rows of forty columns, most of them small numbers.</summary>
public sealed class DataFiles : Topic
{
    private const string Name = "Table.quib";

    public override void Run()
    {
        foreach (int rows in new[] { 1500, 12300 })
        {
            var document = Table(rows);
            byte[] tags = TagForm.Write(document),
                file = DataFile.Encode(document, Name);
            Measure(
                $"open {file.Length / 1e6:F2} MB that hold {tags.Length / 1e6:F1} MB once more",
                () => DataFile.Decode(file, Name),
                1
            );
            Measure("of that, building the document", () => TagForm.Read(tags), 1);
            Report("open it as the first thing that a process does", OpenInNewProcess(file));
        }
    }

    private static string OpenInNewProcess(byte[] file)
    {
        using var folder = new TempFolder();
        string path = Path.Combine(folder.Path, Name);
        File.WriteAllBytes(path, file);
        using var peer = Process.Start(
            new ProcessStartInfo(ServiceLease.DotnetHost, [typeof(BarePlayer).Assembly.Location])
            {
                RedirectStandardInput = true,
                RedirectStandardOutput = true,
            }
        )!;
        peer.StandardInput.WriteLine($"open|{path}");
        peer.StandardInput.Close();
        return peer.StandardOutput.ReadToEnd().TrimEnd();
    }

    private static JsonNode Table(int rows)
    {
        var random = new Random(1);
        return JsonNode.Array(
            Enumerable
                .Range(0, rows)
                .Select(id =>
                {
                    var row = JsonNode.Object();
                    KQ_JSONCtrl.Set(row, "iID", id);
                    KQ_JSONCtrl.Set(row, "strNameKey", $"text_key_item_{id}");
                    for (int column = 0; column < 38; column++)
                        KQ_JSONCtrl.Set(row, $"fStat{column}", random.Next(column % 2 == 0 ? 10 : 5000));
                    return row;
                })
        );
    }
}
