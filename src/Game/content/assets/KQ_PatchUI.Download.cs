namespace Orvane.Game;

// Fetches the listed files, two at a time, and unpacks them on other threads.
public partial class KQ_PatchUI
{
    private const int m_iProgressNULL = -1;
    private const int m_iCoCount = 2;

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
        // PERF: each wait costs a frame, and most files are tiny, so one is stored while the next is fetched.
        Routine? storing = null;
        while (!m_bERROR && TakeNextFile(iIndex) is { } file)
        {
            if (Storage.Resolve(strFolder, file.a_strLocalPath) is not { } path)
            {
                Fail(file, $"its target \"{file.a_strLocalPath}\" is no file inside the data folder");
                break;
            }

            using var request = new KQ_WWW(m_strPathURL + EscapeURL(file.a_strRemotePath));
            yield return Fetch(iIndex, file, request);
            if (request.a_bERROR || request.a_vBytes is not { } packed)
            {
                Fail(file, "the download broke off");
                break;
            }

            if (storing is { IsDone: false })
                yield return storing;
            storing = Start(Store(m_vPatchIDs[iIndex], file, packed, path));
        }

        yield return storing;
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

    private PatchItemNode? TakeNextFile(int routine)
    {
        while (m_iPatchID < m_vPatchFiles.Count)
        {
            var place = m_iPatchID++;
            if (m_dicPatchFiles.TryGetValue(place, out var file))
            {
                m_vPatchIDs[routine] = place;
                return file;
            }
        }

        return null;
    }

    private IEnumerator Fetch(int routine, PatchItemNode file, KQ_WWW request)
    {
        var watchdog = Start(CheckAlive(request));
        if (m_iProgressID == m_iProgressNULL)
        {
            m_iProgressID = routine;
            KQ_Progress.a_inst.Init(0, 1, 0, 1);
            KQ_Progress.a_inst.Add(request);
            m_vDownloadLabel.OrNone()?.Text = FileNameOf(file.a_strRemotePath);
            EnableDownloadBar(true);
        }

        yield return request.WaitForWWW();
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

    private IEnumerator Store(int place, PatchItemNode file, byte[] packed, string path)
    {
        var storing = Unpack(packed, path);
        yield return storing;
        if (storing.Error is { } failure)
        {
            diskRefused |= Storage.IsRefusal(failure);
            Fail(file, failure.Message);
            yield break;
        }

        if (m_iLatestVersion < file.a_iVersion)
            m_iLatestVersion = Math.Min(file.a_iVersion, m_iStorageVersion);

        m_dicPatchFiles.Remove(place);
    }

    private void Fail(PatchItemNode file, string reason)
    {
        m_bERROR = true;
        Log.Warning($"The update file \"{file.a_strRemotePath}\" was not stored: {reason}");
    }

    /// <summary>One file of the patch list: where it is on the server, where it goes, and the bundle version it belongs to.</summary>
    public sealed record PatchItemNode(string a_strRemotePath, string a_strLocalPath, int a_iVersion);
}
