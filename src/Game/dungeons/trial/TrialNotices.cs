namespace Orvane.Game;

// Notices about the trials, which every screen receives.
public partial class KQ_UIBase
{
    /// <summary>Remembers where the boss of the trials is, and announces each change in the chat.</summary>
    public virtual void OnCS_BOSSSPAWN_ACK(CS_BOSSSPAWN_ACK vRecord)
    {
        var vBoss = KQ_GameMGR.a_vSubjugateBossAppear;
        if (IsKnown(vBoss, vRecord))
            return;

        // The message that the boss has disappeared may not say where. Add the last place, which the override in
        // KQ_PlayUI also reads from the message.
        if (vRecord.btAction == KQ_SubjugateBossAppear.Removed)
        {
            vRecord.iMapID = vBoss.m_iMapID;
            vRecord.iChannel = vBoss.m_iChannel;
        }

        vBoss.m_btAction = vRecord.btAction;
        vBoss.m_iMapID = vRecord.iMapID;
        vBoss.m_iChannel = vRecord.iChannel;
        var vStage = KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, vRecord.iMapID);
        if (vStage == null)
            return;

        vBoss.m_strMapNameKey = vStage.a_strNameKey ?? "";
        vBoss.m_eDifficultyLevel = vStage.a_eDifficulty;
        AnnounceBoss(vRecord, vStage);
    }

    private static bool IsKnown(KQ_SubjugateBossAppear vBoss, CS_BOSSSPAWN_ACK vRecord)
    {
        if (vRecord.btAction != vBoss.m_btAction)
            return false;

        bool bSamePlace = vRecord.iMapID == vBoss.m_iMapID && vRecord.iChannel == vBoss.m_iChannel;
        return bSamePlace || vRecord.btAction == KQ_SubjugateBossAppear.Removed;
    }

    /// <summary>Tells the player in the chat where the boss has appeared, or that it has disappeared there.</summary>
    private static void AnnounceBoss(CS_BOSSSPAWN_ACK vRecord, KQ_StageData vStage)
    {
        string strTextKey =
            vRecord.btAction == KQ_SubjugateBossAppear.Removed
                ? "text_key_ui_subjugate_boss_remove_notice"
                : "text_key_ui_subjugate_boss_spawn_notice";
        string strMap = Localization.Get(vStage.a_strNameKey);
        string strDifficulty = Localization.Get(KQ_RaidDifficultyItemCtrl.NameKeys[(int)vStage.a_eDifficulty]);
        int iChannelNumber = KQ_TopMenuCtrl.ChannelNumber(vRecord.iChannel);
        string strNotice = Localization.Format(strTextKey, strMap, strDifficulty, iChannelNumber);
        KQ_ChatCtrl.SystemNotice(strNotice);
    }

    /// <summary>
    /// Remembers whether the trials are closed ("normal"), about to open ("ready") or open, and announces each change
    /// in the chat.
    /// </summary>
    public virtual void OnConquestStatus(CS_CONQUESTSTATUS_ACK vRecord)
    {
        var eStatus = (KQ_BattleStatusType)vRecord.btStatus;
        if (eStatus == KQ_AccountCtrl.a_eSubjugateStatus)
            return;

        KQ_AccountCtrl.a_eSubjugateStatus = eStatus;
        string? strTextKey = eStatus switch
        {
            KQ_BattleStatusType.start => "text_key_subjugate_status_start",
            KQ_BattleStatusType.ready => "text_key_subjugate_status_ready",
            KQ_BattleStatusType.normal => "text_key_subjugate_status_normal",
            _ => NoNotice,
        };
        AnnounceStatus(vRecord.iSecond, strTextKey);
    }
}

public partial class KQ_NetworkCtrl
{
    /// <summary>Passes the number of players on a map to the trial menu, if the player is in the town.</summary>
    public virtual void OnCS_CONQUESTPLAYER_ACK(KQ_Session? vHOST, CS_CONQUESTPLAYER_ACK vMSG)
    {
        var vMenu = (CurrentScreen as KQ_SquareUI)?.GetPopupMenu(KQ_NpcPrepareMenu.Subjugate);
        vMenu.OrNull()?.Get<KQ_SubjugatePrepareCtrl>().OrNull()?.OnConquestPlayer(vMSG.iMapID, vMSG.iCount);
    }

    public virtual void OnCS_THEEND_ACK(KQ_Session? vHOST, CS_THEEND_ACK vMSG) =>
        (CurrentScreen as KQ_PlayUI)?.TheEndSubjugate();
}
