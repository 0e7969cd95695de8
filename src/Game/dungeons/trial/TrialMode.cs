/*
 * Adapts the shared result window to a trial, for victory, defeat, death, pause and leaving.
 * Overrides that show something run the base version and then hide or add parts; only the victory
 * headline is set before it. Kills come from the character's monster count, and the mercenary
 * points appear both beside the next buttons and in the pause window.
 */
using Line = Orvane.Game.KQ_ResultCtrl.eLabelGroups;

namespace Orvane.Game;

/// <summary>Trial of Valour: a map that many players share, on which a boss appears from time to time.</summary>
[ModeOf(KQ_StageType.subjugate)]
internal sealed partial class TrialMode : FieldMode
{
    public override Line KillExplanation => Line.subjugate_explain;

    public override Label? FindKillLabel(KQ_ResultCtrl vWindow) => vWindow.m_vSubjugateCountLabel.At(0);

    public override int KillsOf(KQ_CharacterCtrl vChar) => vChar.a_iMonsterKILL;

    public override void ShowVictory(KQ_ResultCtrl vWindow, KQ_StageResult eGrade)
    {
        vWindow.ResetHeadline("text_key_battlefield_over");
        base.ShowVictory(vWindow, eGrade);
    }

    public override void ShowNextButtons(KQ_ResultCtrl vWindow, KQ_PlayUI vStage, bool bHasNext)
    {
        // Runs first, so that OfferExitAlone has the last word on the buttons, whatever bHasNext
        // led the base to show.
        base.ShowNextButtons(vWindow, vStage, bHasNext);
        vWindow.OfferExitAlone();
        ShowMercenaryPoints(vWindow);
    }

    public override void ShowDeath(KQ_ResultCtrl vWindow)
    {
        base.ShowDeath(vWindow);
        vWindow.Hide(Line.death_caution, vWindow.m_vGetItemView);
        ShowKills(vWindow);
    }

    public override void ShowDefeat(KQ_ResultCtrl vWindow, KQ_StageData vRow)
    {
        base.ShowDefeat(vWindow, vRow);
        vWindow.Hide(vWindow.LevelRow);
    }

    public override void ShowPause(KQ_ResultCtrl vWindow)
    {
        base.ShowPause(vWindow);
        ShowMercenaryPoints(vWindow);
    }

    public override void LeaveDuringFight(KQ_ResultCtrl vWindow, KQ_SceneLoader? vLoader)
    {
        // The window enters its saving state before the check starts.
        vWindow.ResetSaveState(bSaving: true);
        vWindow.DoAPI_SaveCheck_Result(vLoader);
    }

    protected override void OnRevivalTimeout(KQ_ResultCtrl vWindow, KQ_CharacterCtrl vHero) => vWindow.OnExit();

    private static void ShowMercenaryPoints(KQ_ResultCtrl vWindow) =>
        vWindow.RealTimeRaidPointSet(vWindow.m_vMercenaryPoint, Line.mercenary_point_value);
}
