using System.Diagnostics;
using Orvane.Peer;
using Orvane.Service;
using Orvane.Testing;
using Orvane.Wire;

namespace Orvane.Bench;

/// <summary>
/// Opening data files with tables of two sizes. The rows have forty columns, most of which are small numbers.
/// </summary>
public sealed class DataFiles : Topic
{
    private const string FileName = "Table.quib";

    /// <summary>Measures opening a small and a large file: again, only the last step, and in a new process.</summary>
    public override void Run()
    {
        foreach (int rows in new[] { 1500, 12300 })
        {
            var document = CreateTable(rows);
            byte[] tags = TagForm.Write(document);
            byte[] file = DataFile.Encode(document, FileName);
            Measure(
                $"open {file.Length / 1e6:F2} MB with {tags.Length / 1e6:F1} MB of data again",
                () => DataFile.Decode(file, FileName),
                callsPerRound: 1
            );
            Measure("only the last step: building the document", () => TagForm.Read(tags), callsPerRound: 1);
            Report("open it as the first thing that a process does", OpenInNewProcess(file));
        }
    }

    /// <summary>
    /// Lets another process open the file, in which no code is compiled yet. Returns the time that it prints.
    /// </summary>
    private static string OpenInNewProcess(byte[] file)
    {
        using var folder = new TempFolder();
        string path = Path.Combine(folder.Path, FileName);
        File.WriteAllBytes(path, file);
        using var peer = Process.Start(
            new ProcessStartInfo("dotnet", [typeof(BarePlayer).Assembly.Location])
            {
                RedirectStandardInput = true,
                RedirectStandardOutput = true,
            }
        )!;
        peer.StandardInput.WriteLine($"open|{path}");
        peer.StandardInput.Close();
        return peer.StandardOutput.ReadToEnd().TrimEnd();
    }

    /// <summary>Creates a table with random numbers, which are the same in each run.</summary>
    private static JsonNode CreateTable(int rowCount)
    {
        const int statCount = 38;

        var random = new Random(1);
        var table = JsonNode.Array();
        for (int id = 0; id < rowCount; id++)
        {
            var row = JsonNode.Object();
            KQ_JSONCtrl.Set(row, "iID", id);
            KQ_JSONCtrl.Set(row, "strNameKey", $"text_key_item_{id}");
            for (int column = 0; column < statCount; column++)
                KQ_JSONCtrl.Set(row, $"fStat{column}", random.Next(column % 2 == 0 ? 10 : 5000));

            table.Add(row);
        }

        return table;
    }
}
