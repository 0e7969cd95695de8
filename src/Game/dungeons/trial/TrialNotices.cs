namespace Orvane.Game;

// What every screen does with the notices of the trials.
public partial class KQ_UIBase
{
    /// <summary>
    /// A removal is made to name where the boss was, which is what the screens then read. A player who was away for it hears only that
    /// the next boss is elsewhere.
    /// </summary>
    public virtual void OnCS_BOSSSPAWN_ACK(CS_BOSSSPAWN_ACK vRecord)
    {
        var vBoss = KQ_GameMGR.a_vSubjugateBossAppear;
        var bSamePlace = vRecord.btAction == 0 || (vRecord.iMapID, vRecord.iChannel) == (vBoss.m_iMapID, vBoss.m_iChannel);
        if (vRecord.btAction == vBoss.m_btAction && bSamePlace)
            return;
        if (vRecord.btAction == 0)
            (vRecord.iMapID, vRecord.iChannel) = (vBoss.m_iMapID, vBoss.m_iChannel);
        (vBoss.m_btAction, vBoss.m_iMapID, vBoss.m_iChannel) = (vRecord.btAction, vRecord.iMapID, vRecord.iChannel);
        if (KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, vRecord.iMapID) is not { } vStage)
            return;

        (vBoss.m_strMapNameKey, vBoss.m_eDifficultyLevel) = (vStage.a_strNameKey ?? "", vStage.a_eDifficulty);
        KQ_ChatCtrl.SystemNotice(Localization.Format(
            vRecord.btAction == 0 ? "text_key_ui_subjugate_boss_remove_notice" : "text_key_ui_subjugate_boss_spawn_notice",
            Localization.Get(vStage.a_strNameKey), Localization.Get(KQ_RaidDifficultyItemCtrl.NameKeys[(int)vStage.a_eDifficulty]),
            vRecord.iChannel % KQ_TopMenuCtrl.RoomsOfGroup));
    }

    public virtual void OnConquestStatus(CS_CONQUESTSTATUS_ACK vRecord)
    {
        var eStatus = (KQ_BattleStatusType)vRecord.btStatus;
        if (eStatus == KQ_AccountCtrl.a_eSubjugateStatus)
            return;
        KQ_AccountCtrl.a_eSubjugateStatus = eStatus;
        var strKEY = eStatus switch
        {
            KQ_BattleStatusType.start => "text_key_subjugate_status_start",
            KQ_BattleStatusType.ready => "text_key_subjugate_status_ready",
            KQ_BattleStatusType.normal => "text_key_subjugate_status_normal",
            _ => null,
        };
        if (strKEY != null)
            KQ_ChatCtrl.SystemNotice(Localization.Format(strKEY, GetTimeToFormat(vRecord.iSecond)));
    }
}

public partial class KQ_NetworkCtrl
{
    public virtual void OnCS_CONQUESTPLAYER_ACK(KQ_Session? vHOST, CS_CONQUESTPLAYER_ACK vMSG) =>
        (Screen as KQ_SquareUI)?.GetPopupMenu(KQ_NpcPrepareMenu.Subjugate).OrNone()?.Get<KQ_SubjugatePrepareCtrl>().OrNone()
        ?.OnConquestPlayer(vMSG.iMapID, vMSG.iCount);

    public virtual void OnCS_THEEND_ACK(KQ_Session? vHOST, CS_THEEND_ACK vMSG) => (Screen as KQ_PlayUI)?.TheEndSubjugate();
}
