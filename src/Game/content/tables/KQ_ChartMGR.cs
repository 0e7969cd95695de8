using System.Runtime.CompilerServices;

namespace Orvane.Game;

/// <summary>Owns the tables of a range of table types, loads them from their files and answers row queries.</summary>
public partial class KQ_ChartMGR : KQ_SimpleMGR
{
    public const string m_strCHART_PATH = "/Charts/";
    public const string m_strChartExt = ".quib";

    private const float m_fDecodedProgress = 0.5f;

    // PERF: for all files together. The item table alone would hold a frame for 30 ms.
    private const int m_iRowsAFrame = 400;

    private KQ_ChartDB?[] m_vDBs = [];
    private long m_lBudgetFrame;
    private int m_iRowsSpent;

    /// <summary>The folder of the downloaded copies, which win over the shipped ones.</summary>
    public static string m_strChartPath => Device.Current.DataFolder + m_strCHART_PATH;

    public static string m_strBaseChartPath => Device.Current.ShippedFolder + m_strCHART_PATH;

    /// <summary>
    /// Whether a file of the last load had no readable copy. Its tables are as they were; the caller tells the player.
    /// </summary>
    public bool a_bLoadFailed { get; protected set; }

    /// <summary>Work on another thread that making rows has to wait for.</summary>
    protected Job? m_vPreparation { get; set; }

    protected KQ_ChartType m_eMIN { get; set; }
    protected KQ_ChartType m_eMAX { get; set; }

    public virtual KQ_ChartDB? GetChartDB(KQ_ChartType eType)
    {
        int iSlot = eType - m_eMIN;
        return (uint)iSlot < (uint)m_vDBs.Length ? m_vDBs[iSlot] ??= new KQ_ChartDB() : null;
    }

    public T? GetData<T>(KQ_ChartType eType, int iID)
        where T : KQ_ChartData => GetChartDB(eType)?.GetData<T>(iID);

    public T? GetDic<T>(KQ_ChartType eType)
        where T : KQ_ChartDB => GetChartDB(eType) as T;

    /// <summary>The rows of a table, in table order.</summary>
    public IEnumerable<T> GetRows<T>(KQ_ChartType eType)
        where T : KQ_ChartData => GetChartDB(eType)?.GetDIC().Values.OfType<T>() ?? [];

    /// <summary>
    /// Reads and decodes a file on a pool thread, then fills one table a frame; a large one takes several.
    /// </summary>
    public virtual IEnumerator Load(KQ_ChartFILE vFile)
    {
        var vProgress = new KQ_ProgressValue();
        KQ_Progress.a_inst.Add(vProgress);
        string strName = vFile.m_strFileName + m_strChartExt;
        var vCopy = new StrongBox<JsonNode?>();
        yield return ReadBestCopy(strName, vCopy);
        if (vCopy.Value is not { } vDocument)
        {
            Log.Error($"There is no readable copy of the table file {strName}");
            a_bLoadFailed = true;
            yield break;
        }

        vProgress.a_fValue = m_fDecodedProgress;
        if (m_vPreparation != null)
            yield return m_vPreparation;

        for (int i = 0; i < vFile.m_vChartNames.Length; i++)
        {
            yield return LoadInSlices(vDocument.Rows(vFile.m_vChartNames[i]), vFile.m_vChartTypes[i]);
            vProgress.a_fValue = m_fDecodedProgress + (1 - m_fDecodedProgress) * (i + 1) / vFile.m_vChartNames.Length;
            yield return null;
        }
    }

    /// <summary>
    /// Fills all tables of a decoded file at once, for those who have no frames to spread the work over.
    /// </summary>
    public void LoadNow(KQ_ChartFILE vFile, JsonNode vDocument)
    {
        for (int i = 0; i < vFile.m_vChartNames.Length; i++)
            GetChartDB(vFile.m_vChartTypes[i])?.Load(vDocument[vFile.m_vChartNames[i]], vFile.m_vChartTypes[i]);
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        if (InitChartRange())
            m_vDBs = new KQ_ChartDB?[m_eMAX - m_eMIN];
    }

    /// <summary>Sets the range of table types, the upper end excluded. False means a manager without tables.</summary>
    protected virtual bool InitChartRange() => false;

    private IEnumerator ReadBestCopy(string strName, StrongBox<JsonNode?> vCopy)
    {
        string strDownloaded = m_strChartPath + strName;
        bool bDownloaded = File.Exists(strDownloaded);
        yield return Read(bDownloaded ? strDownloaded : m_strBaseChartPath + strName, vCopy);
        if (vCopy.Value != null)
            yield break;

        // The shipped copy may be older than the other tables and than the service, so a fresh one is tried first.
        yield return new KQ_PatchUI.Repair(strDownloaded).Run(this);
        yield return Read(strDownloaded, vCopy);
        if (vCopy.Value != null)
        {
            Log.Info($"The table file {strName} has been repaired by a fresh download.");
        }
        else
        {
            KQ_ResMGR.a_inst.ForgetInstalledContent();
            yield return Read(m_strBaseChartPath + strName, vCopy);
        }
    }

    private static IEnumerator Read(string strPath, StrongBox<JsonNode?> vCopy)
    {
        var vReading = Job.Run(() => KQ_JSONCtrl.LoadFromFile(strPath));
        yield return vReading;
        vCopy.Value = vReading.Value;
        if (vReading.Error is { } vError)
            Log.Warning($"The table file {strPath} cannot be read: {vError.Message}");
    }

    // The table changes in one step at the end, so no query sees half of it.
    private IEnumerator LoadInSlices(IReadOnlyList<JsonNode> vRows, KQ_ChartType eType)
    {
        List<KQ_ChartData?> vMade = new(vRows.Count);
        foreach (var vData in vRows)
        {
            while (!SpendRow())
                yield return null;

            vMade.Add(KQ_ChartData.CreateChartData(eType, vData));
        }

        GetChartDB(eType)?.Replace(vMade);
    }

    private bool SpendRow()
    {
        if (m_lBudgetFrame != Time.Frame)
            (m_lBudgetFrame, m_iRowsSpent) = (Time.Frame, 0);

        return ++m_iRowsSpent <= m_iRowsAFrame;
    }
}
