namespace Orvane.Game;

/// <summary>Owns the tables of a range of table types, loads them from their files and answers row queries.</summary>
public partial class KQ_ChartMGR : KQ_SimpleMGR
{
    public const string m_strCHART_PATH = "/Charts/";
    public const string m_strChartExt = ".quib";

    private const float m_fDecodedProgress = 0.5f;

    private KQ_ChartDB?[] m_vDBs = [];

    /// <summary>The folder of the downloaded copies, which win over the shipped ones.</summary>
    public static string m_strChartPath => Device.Current.DataFolder + m_strCHART_PATH;

    public static string m_strBaseChartPath => Device.Current.ShippedFolder + m_strCHART_PATH;

    /// <summary>Whether a file of the last load had no readable copy. Its tables are as they were; the caller tells the player.</summary>
    public bool a_bLoadFailed { get; protected set; }

    protected KQ_ChartType m_eMIN { get; set; }
    protected KQ_ChartType m_eMAX { get; set; }

    public virtual KQ_ChartDB? GetChartDB(KQ_ChartType eType)
    {
        int iSlot = eType - m_eMIN;
        return (uint)iSlot < (uint)m_vDBs.Length ? m_vDBs[iSlot] ??= new KQ_ChartDB() : null;
    }

    public T? GetData<T>(KQ_ChartType eType, int iID) where T : KQ_ChartData => GetChartDB(eType)?.GetData<T>(iID);

    public T? GetDic<T>(KQ_ChartType eType) where T : KQ_ChartDB => GetChartDB(eType) as T;

    /// <summary>The rows of a table, in table order.</summary>
    public IEnumerable<T> GetRows<T>(KQ_ChartType eType) where T : KQ_ChartData => GetChartDB(eType)?.GetDIC().Values.OfType<T>() ?? [];

    /// <summary>Reads and decodes a file on a pool thread, then fills one table a frame.</summary>
    public virtual IEnumerator Load(KQ_ChartFILE vFile)
    {
        var vProgress = new KQ_ProgressValue();
        KQ_Progress.a_inst.Add(vProgress);
        string strName = vFile.m_strFileName + m_strChartExt;
        string[] vCopies = [m_strChartPath + strName, m_strBaseChartPath + strName];
        JsonNode? vDocument = null;
        foreach (string strPath in vCopies.Where(File.Exists))
        {
            var vReading = Job.Run(() => KQ_JSONCtrl.LoadFromFile(strPath));
            yield return vReading;
            if ((vDocument = vReading.Value) != null)
            {
                break;
            }

            Log.Warning($"The table file {strPath} cannot be read and will be fetched again: {vReading.Error?.Message}");
            KQ_ResMGR.a_inst.ForgetInstalledContent();
        }

        if (vDocument == null)
        {
            Log.Error($"There is no readable copy of the table file {strName}");
            a_bLoadFailed = true;
            yield break;
        }

        for (int i = 0; i < vFile.m_vChartNames.Length; i++)
        {
            LoadTable(vFile, i, vDocument);
            vProgress.a_fValue = m_fDecodedProgress + (1 - m_fDecodedProgress) * (i + 1) / vFile.m_vChartNames.Length;
            yield return null;
        }
    }

    /// <summary>Fills all tables of a decoded file at once, for those who have no frames to spread the work over.</summary>
    public void LoadNow(KQ_ChartFILE vFile, JsonNode vDocument)
    {
        for (int i = 0; i < vFile.m_vChartNames.Length; i++)
        {
            LoadTable(vFile, i, vDocument);
        }
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        if (InitChartRange())
        {
            m_vDBs = new KQ_ChartDB?[m_eMAX - m_eMIN];
        }
    }

    /// <summary>Sets the range of table types, the upper end excluded. False means a manager without tables.</summary>
    protected virtual bool InitChartRange() => false;

    private void LoadTable(KQ_ChartFILE vFile, int iTable, JsonNode vDocument)
    {
        var eType = vFile.m_vChartTypes[iTable];
        GetChartDB(eType)?.Load(vDocument[vFile.m_vChartNames[iTable]], eType);
    }
}
