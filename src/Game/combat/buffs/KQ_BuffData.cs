namespace Orvane.Game;

/// <summary>Table row of a buff. <see cref="BuffLinkData"/> gives it its bonuses.</summary>
[ChartRow(KQ_ChartType.Buff)]
public partial class KQ_BuffData : KQ_ChartData
{
    public enum Type : byte
    {
        Normal,
        MeleeNormal,
        MeleeSpecial,
        MeleeKing,
        RealTimeRaid,
        ChallengeLevel100,
        Count,
    }

    /// <summary>Tells whether the service saves the buff for the whole account or for one hero.</summary>
    public enum Save : byte
    {
        Account,
        Character,
        Instance,
        Count,
    }

    private Type m_eBuffType;

    [Column("strNameKey")]
    private string? m_strNameKEY = "";
    private string? m_strMsgKey = "";

    [Column("iImageType", DefaultValue = 0)]
    private IMAGE_TYPE m_eImageType = IMAGE_TYPE.NONE;
    private int m_iDuration;

    [NoColumn]
    private float m_fCoolTime;
    private Save m_eSaveType;
    private int m_iLimitLevel;
    private int m_iStageFlag;

    [NoColumn]
    private float m_fVersion;

    public Type a_eBuffType => m_eBuffType;
    public string? a_strNameKEY => m_strNameKEY;
    public string? a_strMsgKey => m_strMsgKey;
    public IMAGE_TYPE a_eImageType => m_eImageType;

    /// <summary>Duration in seconds.</summary>
    public int a_iDuration => m_iDuration;
    public float a_fCoolTime => m_fCoolTime;
    public Save a_eSaveType => m_eSaveType;

    /// <summary>Level at which the buff of the level challenge ends.</summary>
    public int a_iLimitLevel => m_iLimitLevel;

    /// <summary>Stages in which the buff works: one bit for each <see cref="KQ_StageType"/>.</summary>
    public int a_iStageFlag => m_iStageFlag;

    public float a_fVersion => m_fVersion;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_fCoolTime = KQ_JSONCtrl.GetINT(vData, "iCoolTime", 0);
        m_fVersion = KQ_JSONCtrl.GetBYTE(vData, "fVersion", 0);
    }

    /// <summary>Returns true if a stage's bit is set in the flags.</summary>
    public static bool IsStageFlag(KQ_StageType eStageType, int iFlag) => (iFlag & (1 << (int)eStageType)) > 0;

    /// <summary>Returns true if the buff works in stages of this kind.</summary>
    public bool IsStageFlag(KQ_StageType eStageType) => IsStageFlag(eStageType, m_iStageFlag);

    /// <summary>Returns the bonuses of the buff. IDs without a table row are left out.</summary>
    public IEnumerable<KQ_BuffOptionData> GetOptions() =>
        (BuffLinkData.a_dicBuffLinkData.GetValueOrDefault(m_iID) ?? [])
            .Select(iID => KQ_GlobalChartMGR.a_inst.GetData<KQ_BuffOptionData>(KQ_ChartType.BuffOption, iID))
            .OfType<KQ_BuffOptionData>();

    /// <summary>Returns the first bonus of a kind, or null if the buff has none.</summary>
    public KQ_BuffOptionData? GetOptionData(KQ_BuffOptionType eType)
    {
        if (BuffLinkData.a_dicBuffLinkData.GetValueOrDefault(m_iID) is not { } vOptionIDs)
            return null;

        // PERF: runs for every hit that gives experience, so no query is used.
        foreach (var iOptionID in vOptionIDs)
        {
            var vOption = KQ_GlobalChartMGR.a_inst.GetData<KQ_BuffOptionData>(KQ_ChartType.BuffOption, iOptionID);
            if (vOption?.a_eBuffOptionType == eType)
                return vOption;
        }

        return null;
    }

    /// <summary>Returns the descriptions of all bonuses, one on each line.</summary>
    public string GetAllOptionText()
    {
        var vLines = GetOptions().Select(vOption => Localization.Format(vOption.a_strOptionKEY ?? "", vOption.a_fRate));
        return string.Join('\n', vLines);
    }

    /// <summary>Returns the names of the modes in which the buff works.</summary>
    public string GetApplyStageText()
    {
        if (m_iStageFlag == KQ_StageData.GetAllStageFlag())
            return Localization.Get("text_key_ui_apply_all_stage");

        var vModeNames = StageMode
            .All.Where(vMode => IsStageFlag(vMode.Type))
            .Select(vMode => Localization.Get(vMode.TitleKey));
        return Localization.Format("text_key_ui_format_apply", string.Join(", ", vModeNames));
    }
}
