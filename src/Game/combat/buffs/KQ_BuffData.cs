namespace Orvane.Game;

/// <summary>A timed bonus and the stage kinds in which it applies; its options come through the link table.</summary>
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
    public int a_iDuration => m_iDuration;
    public float a_fCoolTime => m_fCoolTime;
    public Save a_eSaveType => m_eSaveType;
    public int a_iLimitLevel => m_iLimitLevel;
    public int a_iStageFlag => m_iStageFlag;
    public float a_fVersion => m_fVersion;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_fCoolTime = KQ_JSONCtrl.GetINT(vData, "iCoolTime", 0);
        m_fVersion = KQ_JSONCtrl.GetBYTE(vData, "fVersion", 0);
    }

    public static bool IsStageFlag(KQ_StageType eStageType, int iFlag) => (iFlag & (1 << (int)eStageType)) > 0;

    public bool IsStageFlag(KQ_StageType eStageType) => IsStageFlag(eStageType, m_iStageFlag);

    /// <summary>The linked options that have a row, in link order.</summary>
    public IEnumerable<KQ_BuffOptionData> GetOptions() =>
        (BuffLinkData.a_dicBuffLinkData.GetValueOrDefault(m_iID) ?? [])
            .Select(iID => KQ_GlobalChartMGR.a_inst.GetData<KQ_BuffOptionData>(KQ_ChartType.BuffOption, iID))
            .OfType<KQ_BuffOptionData>();

    public KQ_BuffOptionData? GetOptionData(KQ_BuffOptionType eType)
    {
        var vLinks = BuffLinkData.a_dicBuffLinkData.GetValueOrDefault(m_iID);
        for (var i = 0; i < vLinks?.Count; i++)
        {
            var vOption = KQ_GlobalChartMGR.a_inst.GetData<KQ_BuffOptionData>(KQ_ChartType.BuffOption, vLinks[i]);
            if (vOption?.a_eBuffOptionType == eType)
                return vOption;
        }

        return null;
    }

    public string GetAllOptionText() =>
        string.Join(
            '\n',
            GetOptions().Select(vOption => Localization.Format(vOption.a_strOptionKEY ?? "", vOption.a_fRate))
        );

    public string GetApplyStageText()
    {
        if (m_iStageFlag == KQ_StageData.GetAllStageFlag())
            return Localization.Get("text_key_ui_apply_all_stage");
        var vTitles = StageMode
            .All.Where(vMode => IsStageFlag(vMode.Type))
            .Select(vMode => Localization.Get(vMode.TitleKey));
        return Localization.Format("text_key_ui_format_apply", string.Join(", ", vTitles));
    }
}
