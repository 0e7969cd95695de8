namespace Orvane.Game;

/// <summary>
/// What an update has fetched before all of it was there: a line for each file that is stored, and the beginnings of
/// large ones. However the game ends meanwhile, the next start goes on from it.
/// </summary>
internal sealed class DownloadJournal(string dataFolder)
{
    private readonly Lock gate = new();
    private readonly string folder = Path.Combine(dataFolder, "Download");

    private string ListFile => Path.Combine(folder, "stored.txt");

    /// <summary>Where the beginning of a file is kept until the rest has come.</summary>
    public string PartOf(string strFile, int iVersion) =>
        Path.Combine(folder, $"{iVersion}-{Uri.EscapeDataString(strFile)}.part");

    /// <summary>The version of each file that has been stored, by its path.</summary>
    public Dictionary<string, int> Read()
    {
        Dictionary<string, int> dicStored = [];
        try
        {
            // A line without its end was being written when the game broke off.
            foreach (var strLine in File.Exists(ListFile) ? File.ReadAllText(ListFile).Split('\n')[..^1] : [])
            {
                if (
                    strLine.Split(' ', 2) is [var strVersion, var strFile]
                    && int.TryParse(strVersion, out var iVersion)
                )
                {
                    dicStored[strFile] = iVersion;
                }
            }
        }
        catch (Exception failure) when (Storage.IsRefusal(failure))
        {
            Log.Warning($"What has been downloaded before is fetched again: {failure.Message}");
        }

        return dicStored;
    }

    /// <summary>
    /// Any thread may call it. A disk that refuses the line costs no more than one file's second download.
    /// </summary>
    public void Note(string strFile, int iVersion)
    {
        try
        {
            lock (gate)
            {
                Directory.CreateDirectory(folder);
                File.AppendAllText(ListFile, $"{iVersion} {strFile}\n");
            }
        }
        catch (Exception failure) when (Storage.IsRefusal(failure)) { }
    }

    public void Clear() => Storage.Try("clear what is left of a download", () => Storage.RemoveFolderAt(folder));
}
