namespace Orvane.Game;

// Fetches the listed files in two routines, and unpacks them on other threads.
public partial class KQ_PatchUI
{
    private const int m_iProgressNULL = -1;
    private const int m_iCoCount = 2;

    /// <summary>So many files a routine has under way once its first has come, and as many being stored.</summary>
    private const int FilesAhead = 4;

    private readonly List<PatchItemNode> m_vPatchFiles = [];

    /// <summary>The files not yet stored, by their place in the list.</summary>
    private readonly Dictionary<int, PatchItemNode> m_dicPatchFiles = [];

    /// <summary>The place in the list that each routine took last.</summary>
    private readonly int[] m_vPatchIDs = new int[m_iCoCount];

    /// <summary>The routine whose file the bars follow.</summary>
    private int m_iProgressID = m_iProgressNULL;
    private int m_iPatchID;
    private bool m_bERROR;
    private bool diskRefused;

    /// <summary>Escapes only the file's name: the folders before it stand as the service wrote them.</summary>
    public static string EscapeURL(string strPath)
    {
        var name = FileNameOf(strPath);
        return strPath[..^name.Length] + Uri.EscapeDataString(name);
    }

    public static IEnumerator CheckAlive(KQ_WWW vWWW) => KQ_ResMGR.CheckAlive(vWWW);

    public void DoStartPatch()
    {
        ResetFormatKEY(m_vProgressLabel, m_strDownloadPatch);
        ResetProgressValue(0, true);
        DownloadPatchFiles();
    }

    public void DownloadPatchFiles() => Start(ContinueDownload());

    /// <summary>One pass over the files that are not yet stored.</summary>
    public IEnumerator ContinueDownload()
    {
        a_eSTEP = STEP.DownloadPatch;
        m_bERROR = diskRefused = false;
        m_iProgressID = m_iProgressNULL;
        m_iPatchID = 0;
        EnableProgressBar(true);

        var folder = KQ_ResMGR.a_strDataPath + "/";
        foreach (var download in Enumerable.Range(0, m_iCoCount).Select(index => Start(DownloadPatchFile(index, folder))).ToList())
        {
            yield return download;
            m_bERROR |= download.Failed;
        }

        EnableDownloadBar(false);
        if (m_bERROR)
        {
            EnableProgressBar(false);
            var reason = diskRefused ? "text_key_error_storage" : CannotConnect;
            Ask(reason, (Retry, Call(nameof(DownloadPatchFiles))), (Quit, Call(nameof(CancelDownloadAndQuit))));
            yield break;
        }

        ResetProgressValue(1, true);
        ListFiles([]);
        LoadGlobalAssetBundles();
    }

    public IEnumerator DownloadPatchFile(int iIndex, string strFolder)
    {
        // PERF: each wait costs a frame, and most files are tiny. So the next ones are asked for ahead, and files are stored meanwhile.
        Queue<Download> coming = [];
        Queue<Routine> storing = [];
        try
        {
            for (var most = 1; AskAhead(iIndex, strFolder, coming, most) is { } next; most = FilesAhead)
            {
                yield return Fetch(iIndex, next);
                if (next.Request.a_bERROR || next.Request.a_vBytes is not { } packed)
                {
                    Fail(next.File, "the download broke off");
                    break;
                }

                coming.Dequeue().Request.Dispose();
                if (storing.Count == FilesAhead)
                    yield return storing.Dequeue();
                storing.Enqueue(Start(Store(next, packed)));
            }
        }
        finally
        {
            foreach (var given in coming)
                given.Request.Dispose();
        }

        foreach (var last in storing)
            yield return last;
    }

    /// <summary>Saves the highest version of which no file is missing, so that the next start goes on from there.</summary>
    public void CancelDownloadAndQuit()
    {
        foreach (var file in m_vPatchIDs.Select(m_vPatchFiles.ElementAtOrDefault).Concat(m_dicPatchFiles.Values))
        {
            if (file != null)
                m_iLatestVersion = Math.Min(m_iLatestVersion, Math.Max(file.a_iVersion, 1) - 1);
        }

        m_iLatestVersion = Math.Max(m_iLatestVersion, KQ_ResMGR.a_iBundleVersion);
        KQ_ResMGR.a_inst.SaveLocalConfig(m_iLatestVersion);
        QuitApplication();
    }

    private static string FileNameOf(string remotePath) => remotePath[(remotePath.LastIndexOf('/') + 1)..];

    private void ListFiles(IReadOnlyList<JsonNode> rows)
    {
        m_vPatchFiles.Clear();
        m_dicPatchFiles.Clear();
        foreach (var row in rows)
        {
            var file = new PatchItemNode(
                KQ_JSONCtrl.Get(row, "strRemotePath", ""), KQ_JSONCtrl.Get(row, "strLocalPath", ""), KQ_JSONCtrl.GetINT(row, "iVersion"));
            m_dicPatchFiles[m_vPatchFiles.Count] = file;
            m_vPatchFiles.Add(file);
        }
    }

    private int? TakeNextFile(int routine)
    {
        while (m_iPatchID < m_vPatchFiles.Count)
        {
            if (m_dicPatchFiles.ContainsKey(m_iPatchID))
                return m_vPatchIDs[routine] = m_iPatchID++;
            m_iPatchID++;
        }

        return null;
    }

    /// <summary>Sees to it that so many files are under way, and gives the first of them; none after a failure or at the end.</summary>
    private Download? AskAhead(int routine, string folder, Queue<Download> coming, int most)
    {
        while (!m_bERROR && coming.Count < most && TakeNextFile(routine) is { } place)
        {
            var file = m_vPatchFiles[place];
            if (Storage.Resolve(folder, file.a_strLocalPath) is { } path)
                coming.Enqueue(new Download(place, file, path, new KQ_WWW(m_strPathURL + EscapeURL(file.a_strRemotePath))));
            else
                Fail(file, $"its target \"{file.a_strLocalPath}\" is no file inside the data folder");
        }

        return !m_bERROR && coming.TryPeek(out var next) ? next : null;
    }

    private IEnumerator Fetch(int routine, Download next)
    {
        if (next.Request.IsDone)
            yield break;

        var watchdog = Start(CheckAlive(next.Request));
        if (m_iProgressID == m_iProgressNULL)
        {
            m_iProgressID = routine;
            KQ_Progress.a_inst.Init(0, 1, 0, 1);
            KQ_Progress.a_inst.Add(next.Request);
            m_vDownloadLabel.OrNone()?.Text = FileNameOf(next.File.a_strRemotePath);
            EnableDownloadBar(true);
        }

        yield return next.Request.WaitForWWW();
        watchdog.Stop();
        if (m_iProgressID == routine)
        {
            m_iProgressID = m_iProgressNULL;
            KQ_Progress.a_inst.Clear();
            EnableDownloadBar(false);
        }
    }

    private static Job Unpack(byte[] packed, string path)
    {
        var dataFolder = KQ_ResMGR.a_strDataPath;
        return Job.Run(() =>
        {
            Storage.RemoveFolderAt(path);
            Encryptor.Compress(packed, path, false, dataFolder);
        });
    }

    private IEnumerator Store(Download download, byte[] packed)
    {
        var file = download.File;
        var storing = Unpack(packed, download.Path);
        yield return storing;
        if (storing.Error is { } failure)
        {
            diskRefused |= Storage.IsRefusal(failure);
            Fail(file, failure.Message);
            yield break;
        }

        if (m_iLatestVersion < file.a_iVersion)
            m_iLatestVersion = Math.Min(file.a_iVersion, m_iStorageVersion);

        m_dicPatchFiles.Remove(download.Place);
    }

    private void Fail(PatchItemNode file, string reason)
    {
        m_bERROR = true;
        Log.Warning($"The update file \"{file.a_strRemotePath}\" was not stored: {reason}");
    }

    /// <summary>One file of the patch list: where it is on the server, where it goes, and the bundle version it belongs to.</summary>
    public sealed record PatchItemNode(string a_strRemotePath, string a_strLocalPath, int a_iVersion);

    private sealed record Download(int Place, PatchItemNode File, string Path, KQ_WWW Request);
}
