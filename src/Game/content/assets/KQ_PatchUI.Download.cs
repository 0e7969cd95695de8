using System.Net;

namespace Orvane.Game;

// Fetches the listed files in two routines, and unpacks them on other threads.
public partial class KQ_PatchUI
{
    private const int m_iProgressNULL = -1;
    private const int m_iCoCount = 2;
    private const int Attempts = 2;

    /// <summary>So many files a routine has under way once its first has come, and as many being stored.</summary>
    private const int FilesAhead = 4;

    private readonly List<PatchItemNode> m_vPatchFiles = [];

    /// <summary>The files not yet stored, by their place in the list.</summary>
    private readonly Dictionary<int, PatchItemNode> m_dicPatchFiles = [];

    /// <summary>The place in the list that each routine took last.</summary>
    private readonly int[] m_vPatchIDs = new int[m_iCoCount];

    /// <summary>What each routine waits for.</summary>
    private readonly Download?[] m_vAwaited = new Download?[m_iCoCount];

    /// <summary>The routine whose file the bars follow.</summary>
    private int m_iProgressID = m_iProgressNULL;
    private int m_iPatchID;

    /// <summary>
    /// Files of earlier starts that the list no longer names. They count, so the bar goes on from where it stood.
    /// </summary>
    private int storedBefore;

    /// <summary>A file could not be had, so no further one is begun. Those under way may still arrive.</summary>
    private bool m_bERROR;

    /// <summary>The player has been asked what to do about it.</summary>
    private bool m_bStopped;
    private bool diskRefused;
    private bool listIsOld;

    private DownloadJournal m_vJournal => field ??= new(KQ_ResMGR.a_strDataPath);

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
        m_bERROR = m_bStopped = diskRefused = listIsOld = false;
        m_iProgressID = m_iProgressNULL;
        m_iPatchID = 0;
        EnableProgressBar(true);

        var strFolder = KQ_ResMGR.a_strDataPath + "/";
        foreach (
            var vDownload in Enumerable
                .Range(0, m_iCoCount)
                .Select(iIndex => Start(DownloadPatchFile(iIndex, strFolder)))
                .ToList()
        )
        {
            yield return vDownload;
            m_bERROR |= vDownload.Failed;
        }

        EnableDownloadBar(false);
        if (m_bERROR)
        {
            m_bStopped = true;
            EnableProgressBar(false);
            var strReason = diskRefused ? "text_key_error_storage" : CannotConnect;
            var strRetry = listIsOld ? nameof(GetPatchList) : nameof(DownloadPatchFiles);
            Ask(strReason, (Retry, Call(strRetry)), (Quit, Call(nameof(CancelDownloadAndQuit))));
            yield break;
        }

        ResetProgressValue(1, true);
        ListFiles([]);
        LoadGlobalAssetBundles();
    }

    public IEnumerator DownloadPatchFile(int iIndex, string strFolder)
    {
        // PERF: each wait costs a frame, and most files are tiny. So the next ones are asked for ahead, and files are
        // stored meanwhile.
        Queue<Download> vComing = [];
        Queue<Coroutine> vStoring = [];
        try
        {
            for (var iMost = 1; AskAhead(iIndex, strFolder, vComing, iMost) is { } vNext; iMost = FilesAhead)
            {
                yield return Fetch(iIndex, vNext);
                if (vNext.Fault is { } strFault)
                {
                    Fail(vNext.File, strFault);
                    break;
                }

                vComing.Dequeue();
                if (vStoring.Count == FilesAhead)
                    yield return vStoring.Dequeue();
                vStoring.Enqueue(Start(Store(vNext)));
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

    /// <summary>
    /// Saves the highest version of which no file is missing, so that the next start goes on from there.
    /// </summary>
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
        var dicStored = m_vJournal.Read();
        foreach (var vRow in vRows)
        {
            var vFile = new PatchItemNode(
                KQ_JSONCtrl.Get(vRow, "strRemotePath", ""),
                KQ_JSONCtrl.Get(vRow, "strLocalPath", ""),
                KQ_JSONCtrl.GetINT(vRow, "iVersion")
            );
            var iPlace = m_vPatchFiles.Count;
            m_dicPatchFiles[iPlace] = vFile;
            m_vPatchFiles.Add(vFile);
            if (
                dicStored.GetValueOrDefault(vFile.a_strLocalPath, -1) == vFile.a_iVersion
                && File.Exists(Path.Join(KQ_ResMGR.a_strDataPath, vFile.a_strLocalPath))
            )
            {
                CountStored(iPlace);
            }
        }

        storedBefore = dicStored.Keys.Except(m_vPatchFiles.Select(vFile => vFile.a_strLocalPath)).Count();
    }

    private void CountStored(int iPlace)
    {
        if (m_dicPatchFiles.Remove(iPlace, out var vFile) && m_iLatestVersion < vFile.a_iVersion)
            m_iLatestVersion = Math.Min(vFile.a_iVersion, m_iStorageVersion);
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

    /// <summary>
    /// Sees to it that so many files are under way, and gives the first of them; none after a failure or at the end.
    /// </summary>
    private Download? AskAhead(int iRoutine, string strFolder, Queue<Download> vComing, int iMost)
    {
        while (!m_bERROR && vComing.Count < iMost && TakeNextFile(iRoutine) is { } iPlace)
        {
            var vFile = m_vPatchFiles[iPlace];
            if (Storage.Resolve(strFolder, vFile.a_strLocalPath) is { } strPath)
            {
                vComing.Enqueue(
                    new Download(
                        iPlace,
                        vFile,
                        strPath,
                        m_strPathURL + EscapeURL(vFile.a_strRemotePath),
                        m_vJournal.PartOf(vFile.a_strLocalPath, vFile.a_iVersion)
                    )
                );
            }
            else
            {
                Fail(vFile, $"its target \"{vFile.a_strLocalPath}\" is no file inside the data folder");
            }
        }

        return !m_bERROR && vComing.TryPeek(out var vNext) ? vNext : null;
    }

    private IEnumerator Fetch(int iRoutine, Download vNext)
    {
        if (vNext is { IsDone: true, Fault: null })
            yield break;

        m_vAwaited[iRoutine] = vNext;
        FollowFile();
        yield return Receive(vNext);
        m_vAwaited[iRoutine] = null;
        FollowFile();
    }

    /// <summary>Waits for the answer, and once for another if the first does not come.</summary>
    private IEnumerator Receive(Download vNext)
    {
        do
        {
            var vWatchdog = Start(CheckAlive(vNext.Request));
            yield return vNext.Request.WaitForWWW();
            vWatchdog.Stop();
        } while (vNext.Fault is { } strFault && AskAgain(vNext, strFault));
    }

    private bool AskAgain(Download vFailed, string strFault)
    {
        // Whoever refuses a file would do so again at once, and one that is gone from there is gone from the list too.
        var eRefusal = vFailed.Request.a_eRefusal;
        listIsOld |= eRefusal == HttpStatusCode.NotFound;
        if (m_bERROR || eRefusal != null || vFailed.Attempt == Attempts)
            return false;

        Log.Warning($"The update file \"{vFailed.File.a_strRemotePath}\" is asked for again: {strFault}");
        vFailed.Begin();
        return true;
    }

    /// <summary>Lets the bars follow another file once theirs has come.</summary>
    private void FollowFile()
    {
        if (m_iProgressID != m_iProgressNULL && m_vAwaited[m_iProgressID] != null)
            return;

        KQ_Progress.a_inst.Init(0, 1, 0, 1);
        EnableDownloadBar(false);
        m_iProgressID = Array.FindIndex(m_vAwaited, vFile => vFile != null);
        if (m_iProgressID == m_iProgressNULL)
            return;

        var vFollowed = m_vAwaited[m_iProgressID]!;
        KQ_Progress.a_inst.Add(vFollowed);
        m_vDownloadLabel.OrNull()?.Text = FileNameOf(vFollowed.File.a_strRemotePath);
        EnableDownloadBar(true);
    }

    private static void Unpack(byte[] vPacked, string strPath, string strDataFolder)
    {
        Storage.RemoveFolderAt(strPath);
        Encryptor.Compress(vPacked, strPath, false, strDataFolder);
    }

    private IEnumerator Store(Download vDownload)
    {
        var (vFile, strDataFolder) = (vDownload.File, KQ_ResMGR.a_strDataPath);
        try
        {
            while (vDownload.Fault is null)
            {
                var vPacked = vDownload.Request.a_vBytes!;
                vDownload.Request.Dispose();
                var vStoring = Job.Run(() =>
                {
                    Unpack(vPacked, vDownload.Path, strDataFolder);
                    m_vJournal.Note(vFile.a_strLocalPath, vFile.a_iVersion);
                });
                yield return vStoring;
                if (vStoring.Error is not { } vFailure)
                {
                    CountStored(vDownload.Place);
                    yield break;
                }

                diskRefused |= Storage.IsRefusal(vFailure);
                if (diskRefused || !AskAgain(vDownload, vFailure.Message))
                {
                    Fail(vFile, vFailure.Message);
                    yield break;
                }

                yield return Receive(vDownload);
            }

            Fail(vFile, vDownload.Fault);
        }
        finally
        {
            vDownload.Request.Dispose();
        }
    }

    private void Fail(PatchItemNode vFile, string strReason)
    {
        m_bERROR = true;
        Log.Warning($"The update file \"{vFile.a_strRemotePath}\" was not stored: {strReason}");
    }

    /// <summary>
    /// One file of the patch list: where it is on the server, where it goes, and the bundle version it belongs to.
    /// </summary>
    public sealed record PatchItemNode(string a_strRemotePath, string a_strLocalPath, int a_iVersion);

    /// <summary>A file under way to its place in the list and on the disk.</summary>
    private sealed class Download(int iPlace, PatchItemNode vFile, string strPath, string strURL, string strPart)
        : IHasProgress
    {
        public int Place => iPlace;

        public PatchItemNode File => vFile;

        public string Path => strPath;

        public int Attempt { get; private set; } = 1;

        public KQ_WWW Request { get; private set; } = new(strURL, strPartFile: strPart);

        public bool IsDone => Request.IsDone;

        public float Progress => Request.a_fProgress;

        /// <summary>Why it has not come; null once it has, and as long as it may.</summary>
        public string? Fault => Request.a_bERROR ? Request.a_strError ?? "nothing more came for some seconds" : null;

        public void Begin()
        {
            Request.Dispose();
            Request = new(strURL, strPartFile: strPart);
            Attempt++;
        }
    }
}
