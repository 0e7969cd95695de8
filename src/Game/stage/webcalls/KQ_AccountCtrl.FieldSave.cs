using static Orvane.Game.KQ_MissionConditionType;

namespace Orvane.Game;

// The earnings of a stage that is left in the middle of play, on their way to the service.
public partial class KQ_AccountCtrl
{
    // What the account and the hero have after a save.
    private (long EXP, long Gold) m_vSaved;

    /// <summary>
    /// Saves the gold and experience of a stage that is left in the middle of play. <paramref name="onFinish"/> runs
    /// however that ended, unless an earlier save was still running or another device has taken the account.
    /// </summary>
    /// <param name="lExp">Like <paramref name="lGold"/>, the share that the room has not saved, and that a failure
    /// takes back.</param>
    public IEnumerator DoAPI_STAGE_RESULT_MISSION(int iStageID, int iSecond, long lExp, long lGold, Callback? onFinish)
    {
        return CloseOnce(() => ref m_bAPI_STAGE_RESULT_MISSION, Save, onFinish);

        IEnumerator Save()
        {
            // Balances are sent, not gains, so they are read only when no other request can change them any more.
            while (m_bAPIProcess || m_bAPI_STAGE_RESULT || m_bAPI_PVE_STAGE_RESULT)
                yield return null;

            yield return ReloadIfOutdated();
            if (GetCharacterDB() is { m_bEarningsSubmitted: false } vCharacter)
                yield return SettleField(vCharacter, iStageID, lExp, lGold);
        }
    }

    public void OnAPI_SAVE_STAGERESOURCE_RESULT(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .RetryOtherCodes()
            .Apply(vReply =>
            {
                if (vReply["table1"]?[0] is not { } vRow)
                    return;

                (m_iLevelupMail, m_iUsePotionCount) = (KQ_JSONCtrl.GetINT(vRow, "Levelup Mail"), 0);
                m_vSaved = (
                    KQ_JSONCtrl.GetLONG(vRow, "EXP", m_vSaved.EXP),
                    KQ_JSONCtrl.GetLONG(vRow, "Gold", m_vSaved.Gold)
                );
            });

    private static void CountFieldMissions(KQ_CharacterDB vCharacter, int iStageID, List<KQ_ItemBase> vDrops)
    {
        var vMissions = KQ_MissionMGR.a_inst;
        if (vCharacter.GetStageDB(iStageID)?.a_vStageData is { } vStage)
        {
            (KQ_UIBase.a_vCurrentUI as KQ_PlayUI).OrNull()?.AddMissionWartime();
            vMissions.AddMissionValue(vDrops, vStage.a_eType);
            if (StageMode.Get(vStage) is FieldMode vField)
                vMissions.RequestUpdate(vField.BossCondition);
        }

        vMissions.AddMissionValue(earn_gold, (int)Math.Min(vCharacter.a_lStageGold, int.MaxValue));
        vMissions.AddLevelReached(vCharacter);
        vMissions.ProgressMission();
    }

    private IEnumerator SettleField(KQ_CharacterDB vCharacter, int iStageID, long lUnsavedExp, long lUnsavedGold)
    {
        vCharacter.m_bEarningsSubmitted = true;
        var (lExp, lGold) = m_vSaved = (vCharacter.a_lEXP, a_lGold + vCharacter.GetTotalStageGold());
        yield return APIUpdate(
            STEP.API_SAVE_STAGERESOURCE,
            null,
            m_strGameDB,
            m_lSerialNO,
            vCharacter.a_lSerialNO,
            lExp,
            lGold,
            0
        );

        // The fight has gone on meanwhile. What that has earned was not sent, and so does not count.
        var bSaved = WasAccepted;
        (vCharacter.a_lEXP, a_lGold) = bSaved ? m_vSaved : (lExp - lUnsavedExp, lGold - lUnsavedGold);
        var vDrops = vCharacter.a_vStageITEMs.GetValueOrDefault((byte)0) ?? [];
        foreach (var vItem in vDrops.Where(vItem => vItem.a_lGUID != 0))
            vCharacter.AddITEM(vItem, true);

        vCharacter.UpdateSTATs();
        if (bSaved)
        {
            CountFieldMissions(vCharacter, iStageID, vDrops);
            yield return DoAPI_MISSIONS_UPDATE(null);
        }
    }
}
