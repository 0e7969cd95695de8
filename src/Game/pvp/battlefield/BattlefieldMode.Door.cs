namespace Orvane.Game;

// Name, opening hours and bonuses of the battlefield, and invitations to it.
internal sealed partial class BattlefieldMode
{
    public override string TitleKey => "text_key_ui_playlist_battlefield";

    public override IMAGE_TYPE? Icon => IMAGE_TYPE.battlefield_stage;

    public override KQ_ContentsMoveNPCType EntranceNpc => KQ_ContentsMoveNPCType.battlefield;

    public override byte BonusTarget => 4;

    public override KQ_BattleScheduleType? ScheduleType => KQ_BattleScheduleType.battlefield;

    public override KQ_BattleStatusType Phase => KQ_AccountCtrl.a_eBattleStatus;

    public override KQ_ContentsRewardPopupCtrl.KQ_GameObj DropsHeader =>
        KQ_ContentsRewardPopupCtrl.KQ_GameObj.battlefield;

    /// <summary>
    /// Asks whether the player wants to follow an invitation, unless they have turned invitations off or the hero may
    /// not enter this battlefield.
    /// </summary>
    public override void OnInvited(KQ_SquareUI vTown, CS_FRIENDINVITE_ACK vCall, KQ_StageData vStage)
    {
        var vHero = Account.GetCharacterDB();
        if (vHero == null || !KQ_ResMGR.a_inst.a_BattleFieldInviteOption)
            return;

        if (KQ_BattleFieldDefine.Takes(vStage, vHero))
            vTown.AskToFollow(vCall, vStage.a_strNameKey, bTakesMercenaries: false);
    }

    public override bool OwnsBonusLabel(KQ_HotTimeType ePlace) => ePlace == KQ_HotTimeType.BattlefieldPrepare;

    public override bool HidesSceneParts(KQ_StageObjCtrl vParts) => vParts.m_bBattle;

    public override KQ_StageDB NewRecord() => new KQ_JudgmentDB();
}
