namespace Orvane.Game;

// Its row, its hours and the ways in.
internal sealed partial class TrialMode
{
    public override string TitleKey => "text_key_ui_playlist_trialofvalor";

    public override IMAGE_TYPE? Icon => IMAGE_TYPE.subjugate_stage;

    public override KQ_ContentsMoveNPCType Keeper => KQ_ContentsMoveNPCType.valor;

    public override byte BonusTarget => 2;

    public override KQ_BuffOptionType? RewardBuff => KQ_BuffOptionType.subjugate_reward;

    public override KQ_BattleScheduleType? Timetable => KQ_BattleScheduleType.subjugate;

    public override KQ_BattleStatusType Phase => KQ_AccountCtrl.a_eSubjugateStatus;

    public override KQ_ContentsRewardPopupCtrl.KQ_GameObj DropsHeader => KQ_ContentsRewardPopupCtrl.KQ_GameObj.subjugate;

    public override bool CountsDownDrops => true;

    public override void OnInvited(KQ_SquareUI vTown, CS_FRIENDINVITE_ACK vCall, KQ_StageData vStage) =>
        vTown.AskToFollow(vCall, TitleKey, bHires: true);

    /// <summary>He is greeted with the name of the land's holder.</summary>
    public void OnFollowing() => Account.Start(Account.DoAPI_GUILD_LOAD_TERRITORYINFO(null, 0));

    /// <summary>Names the land's holder to whoever comes in. False for a place that nobody can hold.</summary>
    public static bool Greet(Label? vLine, string? strPlaceKEY, int iRoom)
    {
        if (KQ_GuildChartDataMgr.m_vGuildTerritoryMapDATA.Find(vRow => vRow.a_strMapNameKEY == strPlaceKEY) is not { } vLand)
            return false;

        if (vLand.a_vOccupyDATA is { a_iGuildNo: > 0 } vHolder)
            vLine.OrNone()?.SetFormat(
                "text_key_ui_entrance_msg2", new LocalText(strPlaceKEY), ColourTags.Quote(vHolder.a_strGuildName), iRoom);
        else
            vLine.OrNone()?.SetFormat("text_key_ui_entrance_msg3", new LocalText(strPlaceKEY), iRoom);

        return true;
    }

    public override bool IsNamedAt(KQ_HotTimeType ePlace) => ePlace == KQ_HotTimeType.SubjugatePrepare;

    public override bool Clears(KQ_StageObjCtrl vParts) => vParts.m_bSubjugate;

    public override KQ_StageDB NewRecord() => new KQ_ValorDB();
}
