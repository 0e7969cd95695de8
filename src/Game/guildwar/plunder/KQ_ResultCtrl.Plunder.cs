namespace Orvane.Game;

public partial class KQ_ResultCtrl
{
    /// <summary>The battle points of all periods of this plunder, the running one too.</summary>
    internal long PlunderBattlePoints =>
        Stage.OrNull() is not { } vStage
            ? 0
            : (long)vStage.a_vPlunderPointData.Y
                + (Account.GetCharacterDB()?.a_lBattlePoint ?? 0)
                + vStage.GetUnreportedPoint(isFinish: false);

    /// <summary>A plunder shows its points where an adventure has experience and gold.</summary>
    public void ResetPlayerPoint()
    {
        if (Stage.OrNull() is not { } vStage)
            return;

        ShowWarGain(
            eLabelGroups.exp,
            "text_key_guild_area_category_003",
            "point_plunder",
            (long)vStage.a_vPlunderPointData.X
        );
        ShowWarGain(eLabelGroups.gold, "text_key_ui_personal_terri_point", "icon_sword", PlunderBattlePoints);
    }
}
