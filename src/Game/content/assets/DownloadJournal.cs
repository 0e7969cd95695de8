namespace Orvane.Game;

/// <summary>
/// Remembers which files of an update have been downloaded, and keeps the beginnings of files that are not complete. If
/// the game ends during an update, the next start continues there.
/// </summary>
internal sealed class DownloadJournal(string dataFolder)
{
    private readonly Lock gate = new();
    private readonly string folder = Path.Combine(dataFolder, "Download");

    /// <summary>A text file with a line for each downloaded file: its version, a space and its path.</summary>
    private string ListFile => Path.Combine(folder, "stored.txt");

    /// <summary>Returns the path under which the beginning of a file is kept until it is complete.</summary>
    public string GetPartPath(string strFile, int iVersion) =>
        Path.Combine(folder, $"{iVersion}-{Uri.EscapeDataString(strFile)}.part");

    /// <summary>
    /// Returns the version of each downloaded file. The dictionary key is the path. If the list cannot be read, returns
    /// an empty dictionary, and everything is downloaded again.
    /// </summary>
    public Dictionary<string, int> Read()
    {
        Dictionary<string, int> dicVersions = [];
        try
        {
            if (!File.Exists(ListFile))
                return dicVersions;

            // Each line ends in "\n". What follows the last one is empty, or was cut off when the game was closed.
            string[] strLines = File.ReadAllText(ListFile).Split('\n');
            foreach (string strLine in strLines.SkipLast(1))
            {
                string[] strParts = strLine.Split(' ', 2);
                if (strParts.Length == 2 && int.TryParse(strParts[0], out int iVersion))
                    dicVersions[strParts[1]] = iVersion;
            }
        }
        catch (Exception failure) when (Storage.IsDiskError(failure))
        {
            Log.Warning($"What has been downloaded before is fetched again: {failure.Message}");
        }

        return dicVersions;
    }

    /// <summary>
    /// Adds a downloaded file. Any thread can call this. If the line cannot be written, the file may be downloaded
    /// again.
    /// </summary>
    public void Add(string strFile, int iVersion)
    {
        try
        {
            lock (gate)
            {
                Directory.CreateDirectory(folder);
                File.AppendAllText(ListFile, $"{iVersion} {strFile}\n");
            }
        }
        catch (Exception failure) when (Storage.IsDiskError(failure)) { }
    }

    public void Clear() => Storage.Try("clear what is left of a download", () => Storage.RemoveFolderAt(folder));
}
