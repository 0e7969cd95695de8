namespace Orvane.Game;

internal abstract partial class DungeonMode
{
    public override bool GivesWayToRewards => true;

    public override IEnumerator Settle(KQ_StageData vRow, KQ_CharacterDB vHero, bool bWon, Callback? onFinish) =>
        Account.DoAPI_PVE_STAGE_RESULT(vRow.a_iID, bWon, onFinish);

    public override void ShowEarnings(KQ_ResultCtrl vWindow, KQ_CharacterDB vHero, bool bCleared) => vWindow.AddPveRewardITEM();
}
