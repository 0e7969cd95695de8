using Death = Orvane.Game.KQ_ResultCtrl.eDeathGroups;
using Line = Orvane.Game.KQ_ResultCtrl.eLabelGroups;

namespace Orvane.Game;

/// <summary>
/// Battlefield: two teams fight for a boss. It opens every two hours, and players can join and leave at any time.
/// </summary>
[ModeOf(KQ_StageType.battlefield)]
internal sealed partial class BattlefieldMode : FieldMode
{
    public override bool OffersRetryAfterVictory => true;

    public override bool OffersRetryAfterDefeat => true;

    /// <summary>
    /// Text key for the result window if the room has closed because the battle is over, or null if it is not over.
    /// </summary>
    public string? ClosedKey =>
        KQ_AccountCtrl.a_eBattleStatus is KQ_BattleStatusType.normal or KQ_BattleStatusType.reward
            ? "text_key_battlefield_over"
            : null;

    public override Line KillExplanation => Line.battlefield_explain;

    public override Label? FindKillLabel(KQ_ResultCtrl vWindow) => vWindow.m_vBattleFieldCountLabel.At(0);

    public override int KillsOf(KQ_CharacterCtrl vChar) => vChar.a_iKILL;

    public override void ShowDeath(KQ_ResultCtrl vWindow)
    {
        base.ShowDeath(vWindow);
        vWindow.Hide(Line.death_caution, vWindow.m_vGetItemView);
        vWindow.Show(FindKillLabel(vWindow));
    }

    public override void LeaveDuringFight(KQ_ResultCtrl vWindow, KQ_SceneLoader? vLoader) =>
        vWindow.CountDownAndThen(
            new(vWindow, nameof(vWindow.ResetSaveState), true),
            new(vWindow, nameof(vWindow.DoAPI_SaveCheck_Result), vLoader)
        );

    public override bool RevivesAutomatically => true;

    /// <summary>Revives the hero for free when the countdown has ended.</summary>
    protected override void OnRevivalTimeout(KQ_ResultCtrl vWindow, KQ_CharacterCtrl vHero)
    {
        vWindow.Hide(Death.btt_revival_disable, Death.btt_revival_enable);
        vWindow.OnFreeRevival();
    }
}
