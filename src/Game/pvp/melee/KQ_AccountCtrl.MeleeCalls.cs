namespace Orvane.Game;

// What a free fight's grade pays, and the box that melee points fill.
public partial class KQ_AccountCtrl
{
    public IEnumerator DoAPI_MELEE_REWARD(
        int iID,
        KQ_ArenaLeagueType eLeagueType,
        KQ_MeleeGradeType eGradeType,
        int iPoint
    ) =>
        APIUpdate(
            STEP.API_MELEE_REWARD,
            null,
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

    public IEnumerator DoAPI_MELEE_POINT_REWARD(int iPoint) =>
        APIUpdate(
            STEP.API_MELEE_POINT_REWARD,
            null,
            m_strGameDB,
            m_lSerialNO,
            GetCharacterDB()?.a_lSerialNO ?? 0,
            iPoint
        );

    public void OnAPI_MELEE_POINT_REWARD(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .Apply(vReply =>
            {
                if (vReply.Rows("table1").Count == 0 || vReply.Rows("table3").Count == 0)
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

    private static void ReadMeleeData(JsonNode? vRow, KQ_CharacterDB vHero, KQ_ArenaPrepareSubCtrl vMenu)
    {
        if (vRow == null)
            return;

        vHero.a_eMeleeLeagueMin = (KQ_ArenaLeagueType)KQ_JSONCtrl.GetBYTE(vRow, "Min");
        vHero.a_eMeleeLeagueMax = (KQ_ArenaLeagueType)KQ_JSONCtrl.GetBYTE(vRow, "Max");
        vHero.a_iMeleeStageID = KQ_JSONCtrl.GetINT(vRow, "Stage");
        vHero.a_vMercenaryData.a_iMeleePoint = Math.Min(
            KQ_JSONCtrl.GetINT(vRow, "MeleePoint"),
            (int)KQ_FormulaData.GetRewardMeleeBoxPoint()
        );
        vMenu.ResetMeleeData(vHero.a_eMeleeLeagueMin, vHero.a_eMeleeLeagueMax, vHero.a_vMercenaryData.a_iMeleePoint);
    }

    private int ReadMeleePoint(JsonNode? vRow) =>
        GetCharacterDB()?.a_vMercenaryData is { } vData
            ? vData.a_iMeleePoint = KQ_JSONCtrl.GetINT(vRow, "Melee Point", vData.a_iMeleePoint)
            : 0;
}
