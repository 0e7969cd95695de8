namespace Orvane.Game;

/// <summary>The manager of the global tables, and the owner of the account controller.</summary>
public partial class KQ_GlobalChartMGR : KQ_ChartMGR
{
    private readonly IReadOnlyList<KQ_ChartFILE> m_vFILEs = KQ_ChartFILE.a_vGlobalFILEs;
    private KQ_AccountCtrl m_vAccountCtrl = null!;

    public static KQ_GlobalChartMGR a_inst => KQ_SingletonOBJ<KQ_GlobalChartMGR>.a_inst;

    public KQ_AccountCtrl a_vAccountCtrl => m_vAccountCtrl;

    /// <summary>Starts loading all global tables. One of the two callbacks runs when that has ended.</summary>
    public virtual void Initialize(Callback? vFinish, Callback? vFailed = null) => Start(Load(vFinish, vFailed));

    public virtual IEnumerator Load(Callback? vFinish, Callback? vFailed = null)
    {
        a_bLoadFailed = false;
        m_vPreparation = Job.Run(Rehearse);

        // PERF: the caller's frame has had its own work, and starting eleven files for the first time is half a
        // frame's.
        yield return null;
        KQ_Progress.a_inst.Init(0, 1, 0, KQ_Constant.m_fWWW_RANGE);
        foreach (var vRoutine in m_vFILEs.Select(vFile => Start(Load(vFile))).ToList())
        {
            yield return vRoutine;
            a_bLoadFailed |= vRoutine.Failed;
        }

        KQ_Progress.a_inst.Clear();
        ArrangeAll();
        KQ_ResMGR.a_inst.LoadMessageReuse();
        (a_bLoadFailed ? vFailed : vFinish)?.Run();
    }

    /// <summary>Loads all global tables from a folder before it returns: for the service and for tools.</summary>
    /// <exception cref="IOException">A file is missing.</exception>
    /// <exception cref="InvalidDataException">A file is damaged.</exception>
    public void LoadNow(string strFolder) =>
        LoadNow(vFile => KQ_JSONCtrl.LoadFromFile(Path.Combine(strFolder, vFile.m_strFileName + m_strChartExt)));

    /// <summary>The same from decoded files, which are only read and may be shared between clients.</summary>
    public void LoadNow(Func<KQ_ChartFILE, JsonNode> vDocumentOf)
    {
        foreach (var vFile in m_vFILEs)
            LoadNow(vFile, vDocumentOf(vFile));

        ArrangeAll();
    }

    /// <summary>Preloads the model of every class and the item icon, and keeps the models across scenes.</summary>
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
        (m_eMIN, m_eMAX) = (KQ_ChartType.GlobalStart, KQ_ChartType.GlobalEnd);
        return true;
    }

    // PERF: compiling the row classes and the passes takes longer than running them, and would hold two frames for 40
    // ms each. So a throwaway client loads one made-up row of every table while the files are being decoded.
    private static void Rehearse()
    {
        var vRow = JsonNode.Object();
        foreach (
            string strColumn in (string[])
                ["iID", "iClassCode", "iItemKindCode", "iGroupID", "iItemID", "iPart0", "iSkillID", "iSkillCount"]
        )
        {
            KQ_JSONCtrl.Set(vRow, strColumn, 1);
        }

        var vDocument = JsonNode.Object();
        foreach (string strTable in KQ_ChartFILE.a_vGlobalFILEs.SelectMany(vFile => vFile.m_vChartNames))
            vDocument[strTable] = JsonNode.Array([vRow]);

        using var vClient = new Client();
        a_inst.LoadNow(_ => vDocument);
    }
}
