namespace Orvane.Game;

// What one screen leaves for the next scene. None of it is saved.
public partial class KQ_ResMGR
{
    private readonly List<KQ_BOT> m_vBOT = [];
    private double? m_dPlunderMyGuildCoreTime;
    private int m_iPlunderMyGuildCoreWaiting;
    private KQ_RightTopNotify m_eRightTopNotify;

    public static KQ_RightTopNotify a_eRightTopNotify
    {
        get => a_inst.m_eRightTopNotify;
        set => a_inst.m_eRightTopNotify = value;
    }

    /// <summary>The stage being prepared, entered or played.</summary>
    public int a_iCurrentStageID
    {
        get;
        set
        {
            field = value;
            if (
                KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, value) is
                { a_eType: KQ_StageType.mission }
            )
            {
                Account.GetCharacterDB()?.a_iLastAdventureID = value;
            }
        }
    }

    /// <summary>Whom to walk to when the town opens.</summary>
    public KQ_ContentsMoveNPCType a_eMoveToNPC { get; set; } = KQ_ContentsMoveNPCType.count;

    /// <summary>Whether the arena battle being started is paid with odin.</summary>
    public bool a_bArenaPremiumStart { get; set; }

    /// <summary>Whether a vote threw this player out of the last field battle.</summary>
    public bool a_bKickState { get; set; }

    public int[]? a_iMeleeStart { get; set; }

    public int[]? a_iMeleeDuration { get; set; }

    /// <summary>A copy of the list of the next battle's bots.</summary>
    public KQ_BOT[] a_vBOTs => [.. m_vBOT];

    /// <summary>Counts the seconds up from the value last written; 0 before the first.</summary>
    public int a_iMyGuildCoreTime
    {
        get =>
            m_dPlunderMyGuildCoreTime is { } dRead
                ? (int)(Account.a_dServerSeconds - dRead) + m_iPlunderMyGuildCoreWaiting
                : 0;
        set => (m_dPlunderMyGuildCoreTime, m_iPlunderMyGuildCoreWaiting) = (Account.a_dServerSeconds, value);
    }

    public void AddBOT(
        KQ_GearItem?[]? vBotITEMs,
        KQ_CharSkillBase?[]? vBOTSKILLs,
        KQ_CostumeItem?[]? vBOTCOSTUMEs,
        KQ_AncientForce?[]? vANCIENT,
        long lExp,
        KQ_GearSetType eGearSet,
        KQ_ClassType eClassType,
        string strNicName,
        Vector3 vPos,
        Vector3 vRot,
        KQ_RelationType eRelationType,
        float fRange,
        string strGuildName,
        int iGuildSymbolID
    ) =>
        m_vBOT.Add(
            new KQ_BOT(
                vBotITEMs,
                vBOTSKILLs,
                vBOTCOSTUMEs,
                vANCIENT,
                lExp,
                eGearSet,
                eClassType,
                strNicName,
                vPos,
                vRot,
                eRelationType,
                fRange,
                strGuildName,
                iGuildSymbolID
            )
        );

    public void ClearBOTs() => m_vBOT.Clear();
}
