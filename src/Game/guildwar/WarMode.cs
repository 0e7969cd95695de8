using Success = Orvane.Game.KQ_ResultCtrl.eSuccessGroups;

namespace Orvane.Game;

/// <summary>A battle for the guild: its points stand where an adventure has gold and experience.</summary>
internal abstract class WarMode : StageMode
{
    public override bool RetriesVictory => false;

    public override bool PlaysStars => false;

    public override void OfferWaysOn(KQ_ResultCtrl vWindow, KQ_PlayUI vStage, bool bHasNext)
    {
        base.OfferWaysOn(vWindow, vStage, bHasNext);

        // It stays hidden, but must never lead into a second battle that nobody has joined.
        if (vWindow.GetSuccessUI(Success.btt_retry_stage)?.Get<Button>() is { } vRetry)
        {
            vRetry.Clicked.Clear();
            vRetry.Clicked.Add(new Callback(vWindow, nameof(vWindow.OnFinishGuildTerritory)));
        }
    }

    public override void ShowPause(KQ_ResultCtrl vWindow) => vWindow.Hide(vWindow.LevelRow, KQ_ResultCtrl.eLabelGroups.plunder_notice);
}
