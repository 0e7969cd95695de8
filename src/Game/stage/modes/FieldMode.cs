using Line = Orvane.Game.KQ_ResultCtrl.eLabelGroups;

namespace Orvane.Game;

/// <summary>A field that many share: one comes and goes, and counts whom he has struck down.</summary>
internal abstract partial class FieldMode : StageMode
{
    public override bool ShowsStars => false;

    public override bool RecordsClears => false;

    public override bool HasMonsterDrops => true;

    /// <summary>Heads the window of what its bosses have dropped.</summary>
    public abstract KQ_ContentsRewardPopupCtrl.KQ_GameObj DropsHeader { get; }

    /// <summary>That window tells how long the round lasts, and not when the next one begins.</summary>
    public virtual bool ShowsRoundTime => ScheduleWhileClosed == null;

    /// <summary>Says what is counted.</summary>
    public abstract Line Explanation { get; }

    public abstract Label? FindKillLabel(KQ_ResultCtrl vWindow);

    public abstract int KillsOf(KQ_CharacterCtrl vChar);

    /// <summary>A field is measured by the gold that it gives in a minute.</summary>
    public static void ShowGold(Label vLabel, long lTotal, long lSeconds)
    {
        lTotal = lSeconds > 0 ? lTotal : 0;
        var lRate = lTotal > 0 ? lTotal / lSeconds * 60 : 0;
        if (lTotal < 1_000_000)
            vLabel.SetNumbers("text_key_ui_format_gain_gold_sec_min", lTotal, lRate);
        else
            vLabel.SetNumbers("text_key_ui_format_gain_gold_sec_max", lTotal / 1000, lRate);
    }

    public override void ShowVictory(KQ_ResultCtrl vWindow, KQ_StageResult eGrade) => ShowKills(vWindow);

    public override void ShowPause(KQ_ResultCtrl vWindow)
    {
        vWindow.Show(Line.public_notice);
        ShowKills(vWindow);
    }

    public override void Exit(KQ_ResultCtrl vWindow) => LeaveDuringFight(vWindow, null);

    public override void LeaveForShop(KQ_ResultCtrl vWindow, KQ_SceneLoader vShop) => LeaveDuringFight(vWindow, vShop);

    protected void ShowKills(KQ_ResultCtrl vWindow) => vWindow.ShowKills(FindKillLabel(vWindow), KillsOf);
}
