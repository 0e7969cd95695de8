using static Orvane.Game.KQ_MissionConditionType;

namespace Orvane.Game;

// Saving the earnings of a field, which the player leaves in the middle of play.
public partial class KQ_AccountCtrl
{
    // Experience of the hero and gold of the account after the latest save.
    private (long EXP, long Gold) m_vNewBalance;

    /// <summary>Saves the gold and experience of a field when the player leaves it.</summary>
    /// <param name="iStageID">The field.</param>
    /// <param name="iSecond">Seconds that the player has spent there. They are not sent.</param>
    /// <param name="lExp">Experience that the room has not saved yet. The hero loses it if this call fails.</param>
    /// <param name="lGold">Gold that the room has not saved yet. The account loses it if this call fails.</param>
    /// <param name="onFinish">
    /// Called after success and failure, but not if another save is still running or another device has taken over the
    /// account.
    /// </param>
    public IEnumerator DoAPI_STAGE_RESULT_MISSION(int iStageID, int iSecond, long lExp, long lGold, Callback? onFinish)
    {
        return SubmitUnlessRunning(
            () => m_bAPI_STAGE_RESULT_MISSION,
            bValue => m_bAPI_STAGE_RESULT_MISSION = bValue,
            Save,
            onFinish
        );

        IEnumerator Save()
        {
            yield return WaitForOtherSaves();
            yield return ReloadIfOutdated();
            if (GetCharacterDB() is { m_bEarningsSubmitted: false } vHero)
                yield return SaveField(vHero, iStageID, lExp, lGold);
        }
    }

    /// <summary>
    /// Waits until no other request changes the balance. The save of a field sends the new balance and not the gain.
    /// </summary>
    private IEnumerator WaitForOtherSaves()
    {
        while (m_bAPIProcess || m_bAPI_STAGE_RESULT || m_bAPI_PVE_STAGE_RESULT)
            yield return null;
    }

    /// <summary>
    /// Called when the service has saved the earnings of a field. Reads the new balance, and whether mail with a reward
    /// for a new level has arrived.
    /// </summary>
    public void OnAPI_SAVE_STAGERESOURCE_RESULT(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR).RetryOnOtherErrors().Apply(ReadSavedBalance);

    private void ReadSavedBalance(JsonNode vReply)
    {
        if (vReply["table1"]?[0] is not { } vRow)
            return;

        m_iLevelupMail = KQ_JSONCtrl.GetINT(vRow, "Levelup Mail");
        m_iUsePotionCount = 0;
        m_vNewBalance.EXP = KQ_JSONCtrl.GetLONG(vRow, "EXP", m_vNewBalance.EXP);
        m_vNewBalance.Gold = KQ_JSONCtrl.GetLONG(vRow, "Gold", m_vNewBalance.Gold);
    }

    /// <summary>Counts the time in the field, its bosses, items, gold and new levels for the missions.</summary>
    private static void CountFieldMissions(KQ_CharacterDB vCharacter, int iStageID, List<KQ_ItemBase> vDrops)
    {
        var vMissions = KQ_MissionMGR.a_inst;
        if (vCharacter.GetStageDB(iStageID)?.a_vStageData is { } vStage)
        {
            (KQ_UIBase.a_vCurrentUI as KQ_PlayUI).OrNull()?.AddMissionWartime();
            vMissions.AddMissionValue(vDrops, vStage.a_eType);

            // The client has counted the bosses during play, but the service counts them itself. Its number replaces
            // that of the client with the next update.
            if (StageMode.Get(vStage) is FieldMode vField)
                vMissions.LoadProgressWithNextUpdate(vField.BossCondition);
        }

        vMissions.AddMissionValue(earn_gold, (int)Math.Min(vCharacter.a_lStageGold, int.MaxValue));
        vMissions.AddLevelReached(vCharacter);
        vMissions.ProgressMission();
    }

    /// <summary>
    /// Saves the gold and experience that the hero has earned in a field, and adds the items to the bag. The room has
    /// already saved the items, and a part of the gold and experience.
    /// </summary>
    /// <param name="lUnsavedExp">Experience that the room has not saved.</param>
    /// <param name="lUnsavedGold">Gold that the room has not saved.</param>
    private IEnumerator SaveField(KQ_CharacterDB vCharacter, int iStageID, long lUnsavedExp, long lUnsavedGold)
    {
        vCharacter.m_bEarningsSubmitted = true;
        yield return SaveBalance(vCharacter, lUnsavedExp, lUnsavedGold);
        var isSaved = WasAccepted;

        // The hero has earned nothing more since the save began, so the saved balance is complete.
        vCharacter.a_lEXP = m_vNewBalance.EXP;
        a_lGold = m_vNewBalance.Gold;
        const byte btOnlyRun = 0;
        var vDrops = vCharacter.a_vStageITEMs.GetValueOrDefault(btOnlyRun) ?? [];
        AddItemsSavedByRoom(vCharacter, vDrops);
        vCharacter.UpdateSTATs();
        if (isSaved)
        {
            CountFieldMissions(vCharacter, iStageID, vDrops);
            yield return DoAPI_MISSIONS_UPDATE(onFinish: null);
        }
    }

    /// <summary>Sends the new balance to the service, and notes in m_vNewBalance what the player has then.</summary>
    private IEnumerator SaveBalance(KQ_CharacterDB vCharacter, long lUnsavedExp, long lUnsavedGold)
    {
        // The hero has already got the experience, but the account has not got the gold.
        var lExp = vCharacter.a_lEXP;
        var lGold = a_lGold + vCharacter.GetTotalStageGold();

        // If the reply contains another balance, ReadSavedBalance replaces this one.
        m_vNewBalance = (lExp, lGold);
        yield return SendBalance(vCharacter, lExp, lGold);

        // After a refusal, the player only keeps what the room has saved.
        if (!WasAccepted)
            m_vNewBalance = (lExp - lUnsavedExp, lGold - lUnsavedGold);
    }

    private IEnumerator SendBalance(KQ_CharacterDB vCharacter, long lExp, long lGold)
    {
        // The service ignores the number of potions here.
        const int iPotions = 0;
        return APIUpdate(
            STEP.API_SAVE_STAGERESOURCE,
            onFinish: null,
            m_strGameDB,
            m_lSerialNO,
            vCharacter.a_lSerialNO,
            lExp,
            lGold,
            iPotions
        );
    }

    /// <summary>Adds items to the bag. Those that the room has not saved have no id yet, and are lost.</summary>
    private static void AddItemsSavedByRoom(KQ_CharacterDB vCharacter, List<KQ_ItemBase> vDrops)
    {
        foreach (var vItem in vDrops.Where(vItem => vItem.a_lGUID != 0))
            vCharacter.AddITEM(vItem, bNew: true);
    }
}
