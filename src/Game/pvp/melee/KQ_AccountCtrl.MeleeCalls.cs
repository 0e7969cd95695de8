namespace Orvane.Game;

// Web calls that pay for the grade in a free fight, and for the reward box that melee points fill.
public partial class KQ_AccountCtrl
{
    /// <summary>Claims the reward for the grade that the player has reached in a free fight.</summary>
    public IEnumerator DoAPI_MELEE_REWARD(
        int iID,
        KQ_ArenaLeagueType eLeagueType,
        KQ_MeleeGradeType eGradeType,
        int iPoint
    ) =>
        APIUpdate(
            STEP.API_MELEE_REWARD,
            onFinish: null,
            m_strGameDB,
            m_lSerialNO,
            GetCharacterDB()?.a_lSerialNO ?? 0,
            iID,
            eLeagueType,
            eGradeType,
            iPoint
        );

    public void OnAPI_MELEE_REWARD(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .Apply(vReply =>
            {
                OnAPI_RESOURCE_UPDATE(vReply["table1"]);
                ReadMeleePoint(vReply["table2"]?[0]);
                m_eSTEP = STEP.Completed;
            });

    /// <summary>Opens the reward box when the player has enough melee points.</summary>
    public IEnumerator DoAPI_MELEE_POINT_REWARD(int iPoint) =>
        APIUpdate(
            STEP.API_MELEE_POINT_REWARD,
            onFinish: null,
            m_strGameDB,
            m_lSerialNO,
            GetCharacterDB()?.a_lSerialNO ?? 0,
            iPoint
        );

    /// <summary>Shows the remaining melee points, and lets the player pick one of five reward cards.</summary>
    public void OnAPI_MELEE_POINT_REWARD(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .Apply(vReply =>
            {
                bool bIsIncomplete = vReply.Rows("table1").Count == 0 || vReply.Rows("table3").Count == 0;
                if (bIsIncomplete)
                {
                    m_bAPIResultFail = true;
                    RetryUPDATE(ConnectError, STEP.API_BEGIN_UPDATE);
                    return;
                }

                var iPoints = ReadMeleePoint(vReply["table1"]?[0]);
                KQ_ArenaPrepareSubCtrl.Current.OrNull()?.ResetMeleeRewardPoint(iPoints);
                OnAPI_RESOURCE_UPDATE(vReply["table2"]);
                m_bAPIResultFail = !KQ_MiniGameReward.Open(vReply["table3"], SHOW_ACTION_TYPE.Melee).Exists();
                m_eSTEP = STEP.Completed;
            });

    /// <summary>Reads the leagues and the stage of the hero's next free fight, and the melee points.</summary>
    private static void ReadMeleeData(JsonNode? vRow, KQ_CharacterDB vHero, KQ_ArenaPrepareSubCtrl vMenu)
    {
        if (vRow == null)
            return;

        vHero.a_eMeleeLeagueMin = (KQ_ArenaLeagueType)KQ_JSONCtrl.GetBYTE(vRow, "Min");
        vHero.a_eMeleeLeagueMax = (KQ_ArenaLeagueType)KQ_JSONCtrl.GetBYTE(vRow, "Max");
        vHero.a_iMeleeStageID = KQ_JSONCtrl.GetINT(vRow, "Stage");

        // Melee points fill a reward box. More points than that are not shown. They are stored with the mercenary's
        // points, but have nothing to do with the mercenary.
        int iPointsOfFullBox = (int)KQ_FormulaData.GetRewardMeleeBoxPoint();
        int iMeleePoints = Math.Min(KQ_JSONCtrl.GetINT(vRow, "MeleePoint"), iPointsOfFullBox);
        vHero.a_vMercenaryData.a_iMeleePoint = iMeleePoints;
        vMenu.ResetMeleeData(vHero.a_eMeleeLeagueMin, vHero.a_eMeleeLeagueMax, iMeleePoints);
    }

    /// <summary>Updates the hero's melee points from a reply and returns them.</summary>
    private int ReadMeleePoint(JsonNode? vRow)
    {
        var vData = GetCharacterDB()?.a_vMercenaryData;
        if (vData == null)
            return 0;

        vData.a_iMeleePoint = KQ_JSONCtrl.GetINT(vRow, "Melee Point", vData.a_iMeleePoint);
        return vData.a_iMeleePoint;
    }
}
