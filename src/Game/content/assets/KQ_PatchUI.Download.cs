using System.Net;

namespace Orvane.Game;

// Downloads the files of an update. Two coroutines work through the list at the same time. Other threads unpack the
// files.
public partial class KQ_PatchUI
{
    private const int m_iProgressNULL = -1;

    /// <summary>Number of coroutines that download files.</summary>
    private const int m_iCoCount = 2;

    /// <summary>All files of the update.</summary>
    private readonly List<PatchItemNode> m_vPatchFiles = [];

    /// <summary>The files that are still missing. The dictionary key is the index in the list of all files.</summary>
    private readonly Dictionary<int, PatchItemNode> m_dicPatchFiles = [];

    /// <summary>For each coroutine, the index of the file that it has requested last.</summary>
    private readonly int[] m_vPatchIDs = new int[m_iCoCount];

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
        EnableDownloadBar(true);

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
        while (!m_bERROR && TakeNextFile(iIndex) is { } iFile)
        {
            var vFile = m_vPatchFiles[iFile];
            if (Storage.Resolve(strFolder, vFile.a_strLocalPath) is not { } strPath)
            {
                Fail(vFile, $"its target \"{vFile.a_strLocalPath}\" is no file inside the data folder");
                yield break;
            }

            string strPartPath = m_vJournal.GetPartPath(vFile.a_strLocalPath, vFile.a_iVersion);
            using var vRequest = new KQ_WWW(m_strPathURL + EscapeURL(vFile.a_strRemotePath), strPartFile: strPartPath);
            yield return Receive(iIndex, vFile, vRequest);
            if (vRequest.a_bERROR)
            {
                m_isListOutdated |= vRequest.a_eRefusal == HttpStatusCode.NotFound;
                Fail(vFile, vRequest.a_strError ?? "nothing more came for some seconds");
                yield break;
            }

            var vUnpacking = StartUnpacking(vFile, strPath, vRequest.a_vBytes!);
            yield return vUnpacking;
            if (vUnpacking.Error is { } vFailure)
            {
                m_isDiskError |= Storage.IsDiskError(vFailure);
                Fail(vFile, vFailure.Message);
                yield break;
            }

            MarkAsStored(iFile);
        }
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

    /// <summary>Waits for a file. Shows its progress, unless the bar shows that of the other coroutine.</summary>
    private IEnumerator Receive(int iCoroutine, PatchItemNode vFile, KQ_WWW vRequest)
    {
        if (m_iProgressID == m_iProgressNULL)
        {
            KQ_Progress.a_inst.Init();
            KQ_Progress.a_inst.Add(vRequest);
            m_vDownloadLabel.OrNull()?.Text = GetFileName(vFile.a_strRemotePath);
            m_iProgressID = iCoroutine;
        }

        var vTimeout = Start(CheckAlive(vRequest));
        yield return vRequest.WaitForWWW();
        vTimeout.Stop();
        if (m_iProgressID == iCoroutine)
        {
            m_iProgressID = m_iProgressNULL;
            KQ_Progress.a_inst.Clear();
        }
    }

    /// <summary>Unpacks a downloaded file into the data folder. Runs on another thread.</summary>
    private static void Unpack(byte[] vPacked, string strPath, string strDataFolder)
    {
        Storage.RemoveFolderAt(strPath);
        Encryptor.Compress(vPacked, strPath, bCompress: false, strDataFolder);
    }

    /// <summary>Unpacks a file on another thread, and then notes that it is stored.</summary>
    private Job StartUnpacking(PatchItemNode vFile, string strPath, byte[] vPacked)
    {
        string strDataFolder = KQ_ResMGR.a_strDataPath;
        return Job.Run(() =>
        {
            Unpack(vPacked, strPath, strDataFolder);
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
}
