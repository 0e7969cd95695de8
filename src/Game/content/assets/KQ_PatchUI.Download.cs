using System.Net;

namespace Orvane.Game;

// Downloads the files of an update. Two coroutines work through the list at the same time. Other threads unpack the
// files.
public partial class KQ_PatchUI
{
    private const int m_iProgressNULL = -1;

    /// <summary>Number of coroutines that download files.</summary>
    private const int m_iCoCount = 2;

    /// <summary>How often a file is requested before the download counts as failed.</summary>
    private const int MaxAttempts = 2;

    /// <summary>
    /// The most files that a coroutine requests at the same time, after its first file has arrived. Also the most files
    /// that it unpacks at the same time.
    /// </summary>
    private const int MaxParallelFiles = 4;

    /// <summary>All files of the update.</summary>
    private readonly List<PatchItemNode> m_vPatchFiles = [];

    /// <summary>The files that are still missing. The dictionary key is the index in the list of all files.</summary>
    private readonly Dictionary<int, PatchItemNode> m_dicPatchFiles = [];

    /// <summary>For each coroutine, the index of the file that it has requested last.</summary>
    private readonly int[] m_vPatchIDs = new int[m_iCoCount];

    /// <summary>For each coroutine, the download that it waits for, or null.</summary>
    private readonly Download?[] m_vAwaited = new Download?[m_iCoCount];

    /// <summary>The coroutine whose file the progress bar shows.</summary>
    private int m_iProgressID = m_iProgressNULL;

    /// <summary>Index of the next file to request.</summary>
    private int m_iPatchID;

    /// <summary>
    /// Number of files that were downloaded at earlier starts and that the list no longer contains. They are counted,
    /// so that the progress bar continues where it was.
    /// </summary>
    private int m_iFilesOfEarlierStarts;

    /// <summary>True if a file has failed. Then no more files are requested, but running downloads continue.</summary>
    private bool m_bERROR;

    /// <summary>True while the player is asked what to do after a failure.</summary>
    private bool m_bStopped;

    /// <summary>True if the disk has refused to store a file.</summary>
    private bool m_isDiskError;

    /// <summary>True if the service no longer has a file of the list, so that a new list must be loaded.</summary>
    private bool m_isListOutdated;

    private DownloadJournal m_vJournal => field ??= new(KQ_ResMGR.a_strDataPath);

    /// <summary>Escapes the name of a file for a web address. The service has already escaped its folders.</summary>
    public static string EscapeURL(string strPath)
    {
        string strName = GetFileName(strPath);
        return strPath[..^strName.Length] + Uri.EscapeDataString(strName);
    }

    public static IEnumerator CheckAlive(KQ_WWW vWWW) => KQ_ResMGR.CheckAlive(vWWW);

    public void DoStartPatch()
    {
        ResetFormatKEY(m_vProgressLabel, m_strDownloadPatch);
        ResetProgressValue(0, bReset: true);
        DownloadPatchFiles();
    }

    public void DownloadPatchFiles() => Start(ContinueDownload());

    /// <summary>
    /// Downloads all missing files, and then opens the content. If a file fails, asks the player whether to retry.
    /// </summary>
    public IEnumerator ContinueDownload()
    {
        a_eSTEP = STEP.DownloadPatch;
        ResetDownload();
        EnableProgressBar(true);

        string strFolder = KQ_ResMGR.a_strDataPath + "/";
        var vDownloads = new List<Coroutine>();
        for (int i = 0; i < m_iCoCount; i++)
            vDownloads.Add(Start(DownloadPatchFile(i, strFolder)));

        foreach (var vDownload in vDownloads)
        {
            yield return vDownload;
            m_bERROR |= vDownload.Failed;
        }

        EnableDownloadBar(false);
        if (m_bERROR)
        {
            AskAfterFailure();
            yield break;
        }

        ResetProgressValue(1, bReset: true);
        ForgetFiles();
        LoadGlobalAssetBundles();
    }

    /// <summary>Asks the player whether to continue the download or to quit.</summary>
    private void AskAfterFailure()
    {
        m_bStopped = true;
        EnableProgressBar(false);
        string strReasonKey = m_isDiskError ? "text_key_error_storage" : CannotConnect;
        string strOnRetry = m_isListOutdated ? nameof(GetPatchList) : nameof(DownloadPatchFiles);
        ShowQuestion(strReasonKey, (Retry, Call(strOnRetry)), (Quit, Call(nameof(CancelDownloadAndQuit))));
    }

    /// <summary>Forgets earlier failures, and begins again at the first file of the list.</summary>
    private void ResetDownload()
    {
        m_bERROR = false;
        m_bStopped = false;
        m_isDiskError = false;
        m_isListOutdated = false;
        m_iProgressID = m_iProgressNULL;
        m_iPatchID = 0;
    }

    /// <summary>
    /// Downloads and unpacks files in the order of the list, until there are no more or a file fails. Two of these
    /// coroutines run at the same time.
    /// </summary>
    /// <param name="iIndex">Number of this coroutine.</param>
    public IEnumerator DownloadPatchFile(int iIndex, string strFolder)
    {
        // PERF: each wait takes at least a frame, and most files are very small. So several files are downloaded, and
        // several others unpacked, at the same time.
        Queue<Download> vRequested = [];
        Queue<Coroutine> vUnpacking = [];

        // The first file is requested alone, because it shows whether the service can be reached.
        int iMaxRequests = 1;
        try
        {
            while (true)
            {
                RequestFiles(iIndex, strFolder, vRequested, iMaxRequests);
                iMaxRequests = MaxParallelFiles;
                if (m_bERROR || vRequested.Count == 0)
                    break;

                var vNext = vRequested.Peek();
                yield return WaitForDownload(iIndex, vNext);
                if (vNext.Fault != null)
                {
                    Fail(vNext.File, vNext.Fault);
                    break;
                }

                vRequested.Dequeue();
                if (vUnpacking.Count == MaxParallelFiles)
                    yield return vUnpacking.Dequeue();
                vUnpacking.Enqueue(Start(UnpackOrRetry(vNext)));
            }
        }
        finally
        {
            foreach (var vUnused in vRequested)
                vUnused.Request.Dispose();
        }

        foreach (var vLast in vUnpacking)
            yield return vLast;
    }

    /// <summary>
    /// Saves how far the update has come, and quits the game. The saved version is the highest one of which all files
    /// are complete, so the next start continues with the following one.
    /// </summary>
    public void CancelDownloadAndQuit()
    {
        m_iLatestVersion = GetCompleteVersion();
        KQ_ResMGR.a_inst.SaveLocalConfig(m_iLatestVersion);
        QuitApplication();
    }

    /// <summary>Returns the highest version of which all files are complete.</summary>
    private int GetCompleteVersion()
    {
        // The files that were requested last count as missing, even if they have just arrived.
        var vLastRequested = m_vPatchIDs.Select(m_vPatchFiles.ElementAtOrDefault).OfType<PatchItemNode>();
        var vMissing = m_dicPatchFiles.Values.Concat(vLastRequested);
        int iComplete = m_iLatestVersion;
        foreach (var vFile in vMissing)
            iComplete = Math.Min(iComplete, Math.Max(vFile.a_iVersion, 1) - 1);

        return Math.Max(iComplete, KQ_ResMGR.a_iBundleVersion);
    }

    private static string GetFileName(string strRemotePath) => strRemotePath[(strRemotePath.LastIndexOf('/') + 1)..];

    /// <summary>
    /// Reads the list of files. Files that an earlier start has already downloaded do not count as missing.
    /// </summary>
    private void ListFiles(IReadOnlyList<JsonNode> vRows)
    {
        ForgetFiles();
        var dicStoredVersions = m_vJournal.Read();
        foreach (var vRow in vRows)
        {
            var vFile = new PatchItemNode(
                KQ_JSONCtrl.Get(vRow, "strRemotePath", ""),
                KQ_JSONCtrl.Get(vRow, "strLocalPath", ""),
                KQ_JSONCtrl.GetINT(vRow, "iVersion")
            );

            bool isDownloaded = dicStoredVersions.GetValueOrDefault(vFile.a_strLocalPath, -1) == vFile.a_iVersion;
            if (isDownloaded && File.Exists(Path.Join(KQ_ResMGR.a_strDataPath, vFile.a_strLocalPath)))
                RaiseLatestVersion(vFile);
            else
                m_dicPatchFiles[m_vPatchFiles.Count] = vFile;

            m_vPatchFiles.Add(vFile);
        }

        // The new list may lack files that an earlier start has stored. The progress bar counts them too.
        var vListedPaths = m_vPatchFiles.Select(vFile => vFile.a_strLocalPath);
        m_iFilesOfEarlierStarts = dicStoredVersions.Keys.Except(vListedPaths).Count();
    }

    private void ForgetFiles()
    {
        m_vPatchFiles.Clear();
        m_dicPatchFiles.Clear();
    }

    private void MarkAsStored(int iIndex)
    {
        if (m_dicPatchFiles.Remove(iIndex, out var vFile))
            RaiseLatestVersion(vFile);
    }

    private void RaiseLatestVersion(PatchItemNode vStored)
    {
        if (m_iLatestVersion < vStored.a_iVersion)
            m_iLatestVersion = Math.Min(vStored.a_iVersion, m_iStorageVersion);
    }

    /// <summary>Reserves the next missing file for a coroutine. Returns its index, or null if there is none.</summary>
    private int? TakeNextFile(int iCoroutine)
    {
        while (m_iPatchID < m_vPatchFiles.Count)
        {
            int iNext = m_iPatchID;
            m_iPatchID++;
            bool isMissing = m_dicPatchFiles.ContainsKey(iNext);
            if (!isMissing)
                continue;

            // If the player quits, the last file of each coroutine counts as missing.
            m_vPatchIDs[iCoroutine] = iNext;
            return iNext;
        }

        return null;
    }

    /// <summary>
    /// Requests more files, until a coroutine has enough running downloads or there are no more files.
    /// </summary>
    private void RequestFiles(int iCoroutine, string strFolder, Queue<Download> vRequested, int iMaxRequests)
    {
        while (!m_bERROR && vRequested.Count < iMaxRequests)
        {
            if (TakeNextFile(iCoroutine) is not { } iIndex)
                return;

            var vFile = m_vPatchFiles[iIndex];
            if (Storage.Resolve(strFolder, vFile.a_strLocalPath) is not { } strPath)
            {
                Fail(vFile, $"its target \"{vFile.a_strLocalPath}\" is no file inside the data folder");
                return;
            }

            string strAddress = m_strPathURL + EscapeURL(vFile.a_strRemotePath);
            string strPartPath = m_vJournal.GetPartPath(vFile.a_strLocalPath, vFile.a_iVersion);
            vRequested.Enqueue(new Download(iIndex, vFile, strPath, strAddress, strPartPath));
        }
    }

    /// <summary>Waits until a file has arrived or has failed, and shows its progress meanwhile.</summary>
    private IEnumerator WaitForDownload(int iCoroutine, Download vDownload)
    {
        if (vDownload is { IsDone: true, Fault: null })
            yield break;

        m_vAwaited[iCoroutine] = vDownload;
        SelectShownFile();
        yield return Receive(vDownload);
        m_vAwaited[iCoroutine] = null;
        SelectShownFile();
    }

    /// <summary>Waits for a file. If it fails, requests it again if that is worthwhile.</summary>
    private IEnumerator Receive(Download vDownload)
    {
        while (true)
        {
            var vTimeout = Start(CheckAlive(vDownload.Request));
            yield return vDownload.Request.WaitForWWW();
            vTimeout.Stop();
            if (vDownload.Fault == null)
                yield break;

            bool isRequestedAgain = TryRequestAgain(vDownload, vDownload.Fault);
            if (!isRequestedAgain)
                yield break;
        }
    }

    /// <summary>
    /// Requests a failed file again. Returns false if that would not help, because the service has refused the file, or
    /// if the file was requested often enough.
    /// </summary>
    private bool TryRequestAgain(Download vFailed, string strFault)
    {
        var eRefusal = vFailed.Request.a_eRefusal;
        if (eRefusal == HttpStatusCode.NotFound)
            m_isListOutdated = true;
        if (m_bERROR || eRefusal != null || vFailed.Attempt == MaxAttempts)
            return false;

        Log.Warning($"The update file \"{vFailed.File.a_strRemotePath}\" is asked for again: {strFault}");
        vFailed.RequestAgain();
        return true;
    }

    /// <summary>The download whose progress the bar shows, or null if it has ended.</summary>
    private Download? ShownDownload => m_iProgressID == m_iProgressNULL ? null : m_vAwaited[m_iProgressID];

    /// <summary>When the file that the progress bar shows has arrived, shows another one.</summary>
    private void SelectShownFile()
    {
        if (ShownDownload != null)
            return;

        KQ_Progress.a_inst.Init();
        EnableDownloadBar(false);

        // Without an awaited file, the result is -1, which is m_iProgressNULL.
        m_iProgressID = Array.FindIndex(m_vAwaited, vDownload => vDownload != null);
        if (ShownDownload is not { } vShown)
            return;

        KQ_Progress.a_inst.Add(vShown);
        m_vDownloadLabel.OrNull()?.Text = GetFileName(vShown.File.a_strRemotePath);
        EnableDownloadBar(true);
    }

    /// <summary>Unpacks a downloaded file into the data folder. Runs on another thread.</summary>
    private static void Unpack(byte[] vPacked, string strPath, string strDataFolder)
    {
        Storage.RemoveFolderAt(strPath);
        Encryptor.Compress(vPacked, strPath, bCompress: false, strDataFolder);
    }

    /// <summary>
    /// Unpacks a file that has arrived. If it is damaged, downloads it again. If the disk refuses it, the update ends.
    /// </summary>
    private IEnumerator UnpackOrRetry(Download vDownload)
    {
        try
        {
            while (true)
            {
                var vUnpacking = StartUnpacking(vDownload);
                yield return vUnpacking;
                if (vUnpacking.Error is not { } vFailure)
                {
                    MarkAsStored(vDownload.Index);
                    yield break;
                }

                m_isDiskError |= Storage.IsDiskError(vFailure);
                bool isRequestedAgain = !m_isDiskError && TryRequestAgain(vDownload, vFailure.Message);
                if (!isRequestedAgain)
                {
                    Fail(vDownload.File, vFailure.Message);
                    yield break;
                }

                yield return Receive(vDownload);
                if (vDownload.Fault is { } strFaultOfRepeat)
                {
                    Fail(vDownload.File, strFaultOfRepeat);
                    yield break;
                }
            }
        }
        finally
        {
            vDownload.Request.Dispose();
        }
    }

    /// <summary>Unpacks a file on another thread, and then notes that it is stored.</summary>
    private Job StartUnpacking(Download vDownload)
    {
        var vFile = vDownload.File;
        string strDataFolder = KQ_ResMGR.a_strDataPath;
        byte[] vPacked = vDownload.Request.a_vBytes!;
        vDownload.Request.Dispose();
        return Job.Run(() =>
        {
            Unpack(vPacked, vDownload.Path, strDataFolder);
            m_vJournal.Add(vFile.a_strLocalPath, vFile.a_iVersion);
        });
    }

    /// <summary>Notes that a file has failed. No more files are requested then.</summary>
    private void Fail(PatchItemNode vFile, string strReason)
    {
        m_bERROR = true;
        Log.Warning($"The update file \"{vFile.a_strRemotePath}\" was not stored: {strReason}");
    }

    /// <summary>A file of the update.</summary>
    /// <param name="a_strRemotePath">Path on the service.</param>
    /// <param name="a_strLocalPath">Path in the data folder.</param>
    /// <param name="a_iVersion">Version of the content to which the file belongs.</param>
    public sealed record PatchItemNode(string a_strRemotePath, string a_strLocalPath, int a_iVersion);

    /// <summary>A file that is being downloaded.</summary>
    /// <param name="iIndex">Index in the list of all files.</param>
    /// <param name="strPath">Where the file is stored.</param>
    /// <param name="strPartPath">Where the beginning of the file is kept until it is complete.</param>
    private sealed class Download(int iIndex, PatchItemNode vFile, string strPath, string strURL, string strPartPath)
        : IHasProgress
    {
        public int Index => iIndex;

        public PatchItemNode File => vFile;

        public string Path => strPath;

        public int Attempt { get; private set; } = 1;

        public KQ_WWW Request { get; private set; } = new(strURL, strPartFile: strPartPath);

        public bool IsDone => Request.IsDone;

        public float Progress => Request.a_fProgress;

        /// <summary>Why the download has failed. Null while it is running, and if it has succeeded.</summary>
        public string? Fault => Request.a_bERROR ? Request.a_strError ?? "nothing more came for some seconds" : null;

        public void RequestAgain()
        {
            Request.Dispose();
            Request = new(strURL, strPartFile: strPartPath);
            Attempt++;
        }
    }
}
