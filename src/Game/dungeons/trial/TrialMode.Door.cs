namespace Orvane.Game;

// Name, opening hours and bonuses of the trials, invitations, and the message for players who enter.
internal sealed partial class TrialMode
{
    public override string TitleKey => "text_key_ui_playlist_trialofvalor";

    public override IMAGE_TYPE? Icon => IMAGE_TYPE.subjugate_stage;

    public override KQ_ContentsMoveNPCType EntranceNpc => KQ_ContentsMoveNPCType.valor;

    public override byte BonusTarget => 2;

    public override KQ_BuffOptionType? RewardBuff => KQ_BuffOptionType.subjugate_reward;

    public override KQ_BattleScheduleType? ScheduleType => KQ_BattleScheduleType.subjugate;

    public override KQ_BattleStatusType Phase => KQ_AccountCtrl.a_eSubjugateStatus;

    public override KQ_ContentsRewardPopupCtrl.KQ_GameObj DropsHeader =>
        KQ_ContentsRewardPopupCtrl.KQ_GameObj.subjugate;

    public override bool ShowsRoundTime => true;

    public override void OnInvited(KQ_SquareUI vTown, CS_FRIENDINVITE_ACK vCall, KQ_StageData vStage) =>
        vTown.AskToFollow(vCall, TitleKey, bTakesMercenaries: true);

    /// <summary>Loads which guild holds each map, because <see cref="ShowEntranceMessage"/> names this guild.</summary>
    public void LoadOwnersOfMaps() => Account.Start(Account.DoAPI_GUILD_LOAD_TERRITORYINFO(vResultDelegate: null));

    /// <summary>
    /// Shows the name of the map that the player has entered, and the guild that holds it.
    /// </summary>
    public override void ShowEntranceMessage(Label vLabel, string? strMapNameKey, int iChannelNumber)
    {
        var vTerritories = KQ_GuildChartDataMgr.m_vGuildTerritoryMapDATA;
        var vTerritory = vTerritories.Find(vRow => vRow.a_strMapNameKEY == strMapNameKey);

        // Guilds cannot hold this map.
        if (vTerritory == null)
        {
            base.ShowEntranceMessage(vLabel, strMapNameKey, iChannelNumber);
            return;
        }

        var vMapName = new LocalizedText(strMapNameKey);
        if (vTerritory.a_vOccupyDATA is { a_iGuildNo: > 0 } vGuild)
        {
            string strGuildName = ColourTags.Escape(vGuild.a_strGuildName);
            vLabel.SetFormat("text_key_ui_entrance_msg2", vMapName, strGuildName, iChannelNumber);
        }
        else
        {
            vLabel.SetFormat("text_key_ui_entrance_msg3", vMapName, iChannelNumber);
        }
    }

    public override bool OwnsBonusLabel(KQ_HotTimeType ePlace) => ePlace == KQ_HotTimeType.SubjugatePrepare;

    public override bool HidesSceneParts(KQ_StageObjCtrl vParts) => vParts.m_bSubjugate;

    public override KQ_StageDB NewRecord() => new KQ_ValorDB();
}
