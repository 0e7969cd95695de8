using Line = Orvane.Game.KQ_ResultCtrl.eLabelGroups;

namespace Orvane.Game;

/// <summary>A field that many share: one comes and goes, and counts whom he has struck down.</summary>
internal abstract class FieldMode : StageMode
{
    public override bool MeetsPlayers => true;

    public override bool PlaysStars => false;

    /// <summary>Says what is counted.</summary>
    public abstract Line Explanation { get; }

    public abstract Label? CountOf(KQ_ResultCtrl vWindow);

    public abstract int KillsOf(KQ_CharacterCtrl vChar);

    public override void ShowVictory(KQ_ResultCtrl vWindow, KQ_StageResult eGrade) => ShowKills(vWindow);

    public override void ShowPause(KQ_ResultCtrl vWindow)
    {
        vWindow.Show(Line.public_notice);
        ShowKills(vWindow);
    }

    protected void ShowKills(KQ_ResultCtrl vWindow) => vWindow.ShowKills(CountOf(vWindow), KillsOf);
}
