namespace Orvane.Game;

/// <summary>Manages the tables that are valid for the whole game. It also owns the account.</summary>
public partial class KQ_GlobalChartMGR : KQ_ChartMGR
{
    private readonly IReadOnlyList<KQ_ChartFILE> m_vFILEs = KQ_ChartFILE.a_vGlobalFILEs;
    private KQ_AccountCtrl m_vAccountCtrl = null!;

    public static KQ_GlobalChartMGR a_inst => KQ_SingletonOBJ<KQ_GlobalChartMGR>.a_inst;

    public KQ_AccountCtrl a_vAccountCtrl => m_vAccountCtrl;

    /// <summary>Starts to load all tables. One of the two callbacks runs at the end.</summary>
    public virtual void Initialize(Callback? vFinish, Callback? vFailed = null) => Start(Load(vFinish, vFailed));

    /// <summary>Loads all tables over several frames.</summary>
    /// <param name="vFailed">Runs instead of the other callback if a file could not be read.</param>
    public virtual IEnumerator Load(Callback? vFinish, Callback? vFailed = null)
    {
        a_bLoadFailed = false;
        m_vPreparation = Job.Run(CompileLoading);

        // PERF: starting all files takes half a frame the first time, and the caller has already used a part of this
        // one.
        yield return null;
        KQ_Progress.a_inst.Init(0, 1, 0, KQ_Constant.m_fWWW_RANGE);
        var vLoads = m_vFILEs.Select(vFile => Start(Load(vFile))).ToList();
        foreach (var vLoad in vLoads)
        {
            yield return vLoad;
            a_bLoadFailed |= vLoad.Failed;
        }

        KQ_Progress.a_inst.Clear();
        ArrangeAll();
        KQ_ResMGR.a_inst.LoadMessageReuse();
        if (a_bLoadFailed)
            vFailed?.Run();
        else
            vFinish?.Run();
    }

    /// <summary>Loads all tables from a folder at once. The service and the tools use this.</summary>
    /// <exception cref="IOException">A file is missing.</exception>
    /// <exception cref="InvalidDataException">A file is damaged.</exception>
    public void LoadNow(string strFolder) =>
        LoadNow(vFile => KQ_JSONCtrl.LoadFromFile(Path.Combine(strFolder, vFile.m_strFileName + m_strChartExt)));

    /// <summary>Loads all tables from files that have been read already.</summary>
    /// <param name="vDocumentOf">
    /// Returns the contents of a file. They are not changed, so several clients can use the same ones.
    /// </param>
    public void LoadNow(Func<KQ_ChartFILE, JsonNode> vDocumentOf)
    {
        foreach (var vFile in m_vFILEs)
            LoadNow(vFile, vDocumentOf(vFile));

        ArrangeAll();
    }

    /// <summary>
    /// Loads the models of all classes and the icons of items in advance. The models stay in memory in all scenes.
    /// </summary>
    /// <param name="fMIN">Where this work begins on the loading bar, from 0 to 1.</param>
    /// <param name="fRANGE">How much of the loading bar this work fills.</param>
    public virtual IEnumerator WarmingUP(float fMIN, float fRANGE)
    {
        var vModels = GetRows<KQ_ClassData>(KQ_ChartType.Class).Select(vRow => vRow.a_strModel).ToList();
        yield return KQ_ResMGR.a_inst.PreLoadOBJs([.. vModels, KQ_Constant.m_strItemIconUI], fMIN, fRANGE);
        foreach (string? strModel in vModels)
            KQ_ResMGR.a_inst.LoadGlobalOBJ<SceneObject>(strModel);
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        m_vAccountCtrl = InitCtrl<KQ_AccountCtrl>();
    }

    protected override bool InitChartRange()
    {
        m_eMIN = KQ_ChartType.GlobalStart;
        m_eMAX = KQ_ChartType.GlobalEnd;
        return true;
    }

    /// <summary>
    /// Makes .NET compile the code that loads tables, before it is needed. For this, it loads a made-up row of each
    /// table into a temporary client. Runs on another thread while the files are being read.
    /// </summary>
    // PERF: otherwise the compilation would take 40 ms in each of two frames.
    private static void CompileLoading()
    {
        // In these columns, rows name other rows. If they were 0, the code that links the rows would not run.
        string[] strColumns =
        [
            "iID",
            "iClassCode",
            "iItemKindCode",
            "iGroupID",
            "iItemID",
            "iPart0",
            "iSkillID",
            "iSkillCount",
        ];
        var vRow = JsonNode.Object();
        foreach (string strColumn in strColumns)
            KQ_JSONCtrl.Set(vRow, strColumn, 1);

        var vDocument = JsonNode.Object();
        foreach (string strTable in KQ_ChartFILE.a_vGlobalFILEs.SelectMany(vFile => vFile.m_vChartNames))
            vDocument[strTable] = JsonNode.Array([vRow]);

        // A new client becomes the current client of its thread, so a_inst is a temporary object here.
        using var vClient = new Client();
        a_inst.LoadNow(_ => vDocument);
    }
}
