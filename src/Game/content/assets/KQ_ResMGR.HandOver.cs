namespace Orvane.Game;

// Values that one screen sets for the next one. They are not saved.
public partial class KQ_ResMGR
{
    private readonly List<KQ_BOT> m_vBOT = [];

    /// <summary>
    /// When <see cref="a_iMyGuildCoreTime"/> was set, in seconds of the service's clock. Null if it was not.
    /// </summary>
    private double? m_dCoreTimeSetAt;

    /// <summary>The value to which <see cref="a_iMyGuildCoreTime"/> was set.</summary>
    private int m_iPlunderMyGuildCoreWaiting;
    private KQ_RightTopNotify m_eRightTopNotify;

    public static KQ_RightTopNotify a_eRightTopNotify
    {
        get => a_inst.m_eRightTopNotify;
        set => a_inst.m_eRightTopNotify = value;
    }

    /// <summary>
    /// Id of the stage that the player prepares or plays. If it is an adventure, the hero remembers it as their last
    /// one.
    /// </summary>
    public int a_iCurrentStageID
    {
        get;
        set
        {
            field = value;
            var vStage = KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, value);
            if (vStage?.a_eType == KQ_StageType.mission)
                Account.GetCharacterDB()?.a_iLastAdventureID = value;
        }
    }

    /// <summary>The NPC to whom the hero walks when the town opens, or "count" for none.</summary>
    public KQ_ContentsMoveNPCType a_eMoveToNPC { get; set; } = KQ_ContentsMoveNPCType.count;

    /// <summary>True if the player pays for the next duel in the arena with odin.</summary>
    public bool a_bArenaPremiumStart { get; set; }

    /// <summary>True if the other players have voted this player out of the last battle.</summary>
    public bool a_bKickState { get; set; }

    public int[]? a_iMeleeStart { get; set; }

    public int[]? a_iMeleeDuration { get; set; }

    /// <summary>The bots of the next fight. Each call returns a new array.</summary>
    public KQ_BOT[] a_vBOTs => [.. m_vBOT];

    /// <summary>
    /// Timer of the core of the player's guild in a plunder, in seconds. It continues to run after it was set. 0 if it
    /// was never set.
    /// </summary>
    public int a_iMyGuildCoreTime
    {
        get
        {
            if (m_dCoreTimeSetAt is not { } dSetAt)
                return 0;

            int iSecondsSince = (int)(Account.a_dServerSeconds - dSetAt);
            return m_iPlunderMyGuildCoreWaiting + iSecondsSince;
        }
        set
        {
            m_dCoreTimeSetAt = Account.a_dServerSeconds;
            m_iPlunderMyGuildCoreWaiting = value;
        }
    }

    /// <summary>Adds a bot to the next fight.</summary>
    public void AddBOT(KQ_BOT vBot) => m_vBOT.Add(vBot);

    /// <summary>Adds a bot to the next fight.</summary>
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
