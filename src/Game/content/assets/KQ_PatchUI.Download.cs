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
        var strName = FileNameOf(strPath);
        return strPath[..^strName.Length] + Uri.EscapeDataString(strName);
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

        var strFolder = KQ_ResMGR.a_strDataPath + "/";
        foreach (var vDownload in Enumerable.Range(0, m_iCoCount).Select(iIndex => Start(DownloadPatchFile(iIndex, strFolder))).ToList())
        {
            yield return vDownload;
            m_bERROR |= vDownload.Failed;
        }

        EnableDownloadBar(false);
        if (m_bERROR)
        {
            EnableProgressBar(false);
            var strReason = diskRefused ? "text_key_error_storage" : CannotConnect;
            Ask(strReason, (Retry, Call(nameof(DownloadPatchFiles))), (Quit, Call(nameof(CancelDownloadAndQuit))));
            yield break;
        }

        ResetProgressValue(1, true);
        ListFiles([]);
        LoadGlobalAssetBundles();
    }

    public IEnumerator DownloadPatchFile(int iIndex, string strFolder)
    {
        // PERF: each wait costs a frame, and most files are tiny. So the next ones are asked for ahead, and files are stored meanwhile.
        Queue<Download> vComing = [];
        Queue<Routine> vStoring = [];
        try
        {
            for (var iMost = 1; AskAhead(iIndex, strFolder, vComing, iMost) is { } vNext; iMost = FilesAhead)
            {
                yield return Fetch(iIndex, vNext);
                if (vNext.Request.a_bERROR || vNext.Request.a_vBytes is not { } vPacked)
                {
                    Fail(vNext.File, "the download broke off");
                    break;
                }

                vComing.Dequeue().Request.Dispose();
                if (vStoring.Count == FilesAhead)
                    yield return vStoring.Dequeue();
                vStoring.Enqueue(Start(Store(vNext, vPacked)));
            }
        }
        finally
        {
            foreach (var vGiven in vComing)
                vGiven.Request.Dispose();
        }

        foreach (var vLast in vStoring)
            yield return vLast;
    }

    /// <summary>Saves the highest version of which no file is missing, so that the next start goes on from there.</summary>
    public void CancelDownloadAndQuit()
    {
        foreach (var vFile in m_vPatchIDs.Select(m_vPatchFiles.ElementAtOrDefault).Concat(m_dicPatchFiles.Values))
        {
            if (vFile != null)
                m_iLatestVersion = Math.Min(m_iLatestVersion, Math.Max(vFile.a_iVersion, 1) - 1);
        }

        m_iLatestVersion = Math.Max(m_iLatestVersion, KQ_ResMGR.a_iBundleVersion);
        KQ_ResMGR.a_inst.SaveLocalConfig(m_iLatestVersion);
        QuitApplication();
    }

    private static string FileNameOf(string strRemotePath) => strRemotePath[(strRemotePath.LastIndexOf('/') + 1)..];

    private void ListFiles(IReadOnlyList<JsonNode> vRows)
    {
        m_vPatchFiles.Clear();
        m_dicPatchFiles.Clear();
        foreach (var vRow in vRows)
        {
            var vFile = new PatchItemNode(
                KQ_JSONCtrl.Get(vRow, "strRemotePath", ""), KQ_JSONCtrl.Get(vRow, "strLocalPath", ""),
                    KQ_JSONCtrl.GetINT(vRow, "iVersion"));
            m_dicPatchFiles[m_vPatchFiles.Count] = vFile;
            m_vPatchFiles.Add(vFile);
        }
    }

    private int? TakeNextFile(int iRoutine)
    {
        while (m_iPatchID < m_vPatchFiles.Count)
        {
            if (m_dicPatchFiles.ContainsKey(m_iPatchID))
                return m_vPatchIDs[iRoutine] = m_iPatchID++;
            m_iPatchID++;
        }

        return null;
    }

    /// <summary>Sees to it that so many files are under way, and gives the first of them; none after a failure or at the end.</summary>
    private Download? AskAhead(int iRoutine, string strFolder, Queue<Download> vComing, int iMost)
    {
        while (!m_bERROR && vComing.Count < iMost && TakeNextFile(iRoutine) is { } iPlace)
        {
            var vFile = m_vPatchFiles[iPlace];
            if (Storage.Resolve(strFolder, vFile.a_strLocalPath) is { } strPath)
                vComing.Enqueue(new Download(iPlace, vFile, strPath, new KQ_WWW(m_strPathURL + EscapeURL(vFile.a_strRemotePath))));
            else
                Fail(vFile, $"its target \"{vFile.a_strLocalPath}\" is no file inside the data folder");
        }

        return !m_bERROR && vComing.TryPeek(out var vNext) ? vNext : null;
    }

    private IEnumerator Fetch(int iRoutine, Download vNext)
    {
        if (vNext.Request.IsDone)
            yield break;

        var vWatchdog = Start(CheckAlive(vNext.Request));
        if (m_iProgressID == m_iProgressNULL)
        {
            m_iProgressID = iRoutine;
            KQ_Progress.a_inst.Init(0, 1, 0, 1);
            KQ_Progress.a_inst.Add(vNext.Request);
            m_vDownloadLabel.OrNone()?.Text = FileNameOf(vNext.File.a_strRemotePath);
            EnableDownloadBar(true);
        }

        yield return vNext.Request.WaitForWWW();
        vWatchdog.Stop();
        if (m_iProgressID == iRoutine)
        {
            m_iProgressID = m_iProgressNULL;
            KQ_Progress.a_inst.Clear();
            EnableDownloadBar(false);
        }
    }

    private static Job Unpack(byte[] vPacked, string strPath)
    {
        var strDataFolder = KQ_ResMGR.a_strDataPath;
        return Job.Run(() =>
        {
            Storage.RemoveFolderAt(strPath);
            Encryptor.Compress(vPacked, strPath, false, strDataFolder);
        });
    }

    private IEnumerator Store(Download vDownload, byte[] vPacked)
    {
        var vFile = vDownload.File;
        var vStoring = Unpack(vPacked, vDownload.Path);
        yield return vStoring;
        if (vStoring.Error is { } vFailure)
        {
            diskRefused |= Storage.IsRefusal(vFailure);
            Fail(vFile, vFailure.Message);
            yield break;
        }

        if (m_iLatestVersion < vFile.a_iVersion)
            m_iLatestVersion = Math.Min(vFile.a_iVersion, m_iStorageVersion);

        m_dicPatchFiles.Remove(vDownload.Place);
    }

    private void Fail(PatchItemNode vFile, string strReason)
    {
        m_bERROR = true;
        Log.Warning($"The update file \"{vFile.a_strRemotePath}\" was not stored: {strReason}");
    }

    /// <summary>One file of the patch list: where it is on the server, where it goes, and the bundle version it belongs to.</summary>
    public sealed record PatchItemNode(string a_strRemotePath, string a_strLocalPath, int a_iVersion);

    private sealed record Download(int Place, PatchItemNode File, string Path, KQ_WWW Request);
}
