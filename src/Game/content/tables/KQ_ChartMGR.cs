using System.Runtime.CompilerServices;

namespace Orvane.Game;

/// <summary>
/// Loads tables from their files, and finds their rows. There are two managers: one for the tables of the whole game,
/// and one for those of the current level. Each has its own range of <see cref="KQ_ChartType"/>.
/// </summary>
public partial class KQ_ChartMGR : KQ_SimpleMGR
{
    public const string m_strCHART_PATH = "/Charts/";
    public const string m_strChartExt = ".quib";

    /// <summary>Progress of a file when it has been read, but its rows have not been created yet.</summary>
    private const float ProgressAfterReading = 0.5f;

    // PERF: creating the rows of the item table alone takes 30 ms, so the rows are spread over several frames. This
    // limit applies to all files that are loaded at the same time.
    private const int MaxRowsPerFrame = 400;

    private KQ_ChartDB?[] m_vDBs = [];

    /// <summary>The frame to which <see cref="m_iRowsInFrame"/> belongs.</summary>
    private long m_lCountedFrame;

    /// <summary>Number of rows that were created in the current frame.</summary>
    private int m_iRowsInFrame;

    /// <summary>
    /// Folder of the downloaded files. They are preferred to those that were installed with the game.
    /// </summary>
    public static string m_strChartPath => Device.Current.DataFolder + m_strCHART_PATH;

    /// <summary>Folder of the files that were installed with the game.</summary>
    public static string m_strBaseChartPath => Device.Current.ShippedFolder + m_strCHART_PATH;

    /// <summary>
    /// True if a file could not be read during the last load. Its tables have not changed. The caller must tell the
    /// player.
    /// </summary>
    public bool a_bLoadFailed { get; protected set; }

    /// <summary>Work on another thread that must be finished before rows can be created, or null.</summary>
    protected Job? m_vPreparation { get; set; }

    protected KQ_ChartType m_eMIN { get; set; }
    protected KQ_ChartType m_eMAX { get; set; }

    /// <summary>Returns a table, or null if it belongs to the other manager.</summary>
    public virtual KQ_ChartDB? GetChartDB(KQ_ChartType eType)
    {
        int iIndex = eType - m_eMIN;
        bool isOwn = iIndex >= 0 && iIndex < m_vDBs.Length;
        return isOwn ? m_vDBs[iIndex] ??= new KQ_ChartDB() : null;
    }

    public T? GetData<T>(KQ_ChartType eType, int iID)
        where T : KQ_ChartData => GetChartDB(eType)?.GetData<T>(iID);

    public T? GetDic<T>(KQ_ChartType eType)
        where T : KQ_ChartDB => GetChartDB(eType) as T;

    /// <summary>Returns all rows of a table, in the order of the file.</summary>
    public IEnumerable<T> GetRows<T>(KQ_ChartType eType)
        where T : KQ_ChartData => GetChartDB(eType)?.GetDIC().Values.OfType<T>() ?? [];

    /// <summary>
    /// Loads the tables of a file. Another thread reads the file, and the rows are then created over several frames. If
    /// the file cannot be read, sets <see cref="a_bLoadFailed"/>.
    /// </summary>
    public virtual IEnumerator Load(KQ_ChartFILE vFile)
    {
        var vProgress = new KQ_ProgressValue();
        KQ_Progress.a_inst.Add(vProgress);
        string strName = vFile.m_strFileName + m_strChartExt;
        var vResult = new StrongBox<JsonNode?>();
        yield return ReadBestCopy(strName, vResult);
        if (vResult.Value is not { } vDocument)
        {
            Log.Error($"There is no readable copy of the table file {strName}");
            a_bLoadFailed = true;
            yield break;
        }

        vProgress.a_fValue = ProgressAfterReading;

        // While the file was read, another thread may have prepared the code that creates rows. It must have finished.
        if (m_vPreparation != null)
            yield return m_vPreparation;

        int iTableCount = vFile.m_vChartNames.Length;
        for (int i = 0; i < iTableCount; i++)
        {
            yield return LoadOverFrames(vDocument.Rows(vFile.m_vChartNames[i]), vFile.m_vChartTypes[i]);
            float fShare = (i + 1) / (float)iTableCount;
            vProgress.a_fValue = float.Lerp(ProgressAfterReading, 1, fShare);
            yield return null;
        }
    }

    /// <summary>
    /// Loads the tables of a file at once. The service and the tools use this, because they have no frames.
    /// </summary>
    public void LoadNow(KQ_ChartFILE vFile, JsonNode vDocument)
    {
        for (int i = 0; i < vFile.m_vChartNames.Length; i++)
            GetChartDB(vFile.m_vChartTypes[i])?.Load(vDocument[vFile.m_vChartNames[i]], vFile.m_vChartTypes[i]);
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        bool hasTables = InitChartRange();
        if (hasTables)
            m_vDBs = new KQ_ChartDB?[m_eMAX - m_eMIN];
    }

    /// <summary>
    /// Sets <see cref="m_eMIN"/> to the manager's first table, and <see cref="m_eMAX"/> to the value after its last
    /// one. Returns false if the manager has no tables.
    /// </summary>
    protected virtual bool InitChartRange() => false;

    /// <summary>
    /// Reads a table file: the downloaded one, or else the installed one. If it is damaged, downloads it again. If that
    /// fails too, reads the installed file.
    /// </summary>
    /// <param name="vResult">Gets the contents of the file, or null if no copy can be read.</param>
    private IEnumerator ReadBestCopy(string strName, StrongBox<JsonNode?> vResult)
    {
        string strDownloadedPath = m_strChartPath + strName;
        string strInstalledPath = m_strBaseChartPath + strName;
        bool isDownloaded = File.Exists(strDownloadedPath);
        yield return Read(isDownloaded ? strDownloadedPath : strInstalledPath, vResult);
        if (vResult.Value != null)
            yield break;

        // The installed file is the last choice, because it may be older than the other tables and the service.
        yield return new KQ_PatchUI.Repair(strDownloadedPath).Run(this);
        yield return Read(strDownloadedPath, vResult);
        if (vResult.Value != null)
        {
            Log.Info($"The table file {strName} has been repaired by a fresh download.");
            yield break;
        }

        // Makes the next start download everything again.
        KQ_ResMGR.a_inst.ForgetInstalledContent();
        yield return Read(strInstalledPath, vResult);
    }

    /// <summary>Reads a file on another thread.</summary>
    /// <param name="vResult">Gets the contents of the file, or null if it cannot be read.</param>
    private static IEnumerator Read(string strPath, StrongBox<JsonNode?> vResult)
    {
        var vJob = Job.Run(() => KQ_JSONCtrl.LoadFromFile(strPath));
        yield return vJob;
        vResult.Value = vJob.Value;
        if (vJob.Error is { } vError)
            Log.Warning($"The table file {strPath} cannot be read: {vError.Message}");
    }

    /// <summary>
    /// Creates the rows of a table over several frames. The table changes only at the end, so that it is always
    /// complete.
    /// </summary>
    private IEnumerator LoadOverFrames(IReadOnlyList<JsonNode> vRows, KQ_ChartType eType)
    {
        List<KQ_ChartData?> vNewRows = new(vRows.Count);
        foreach (var vData in vRows)
        {
            while (!TryCountRow())
                yield return null;

            vNewRows.Add(KQ_ChartData.CreateChartData(eType, vData));
        }

        GetChartDB(eType)?.Replace(vNewRows);
    }

    /// <summary>Counts a row for the current frame. Returns false if the frame has no room for another row.</summary>
    private bool TryCountRow()
    {
        if (m_lCountedFrame != Time.Frame)
        {
            m_lCountedFrame = Time.Frame;
            m_iRowsInFrame = 0;
        }

        if (m_iRowsInFrame >= MaxRowsPerFrame)
            return false;

        m_iRowsInFrame++;
        return true;
    }
}
