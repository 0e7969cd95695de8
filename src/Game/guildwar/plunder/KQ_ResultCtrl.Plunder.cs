namespace Orvane.Game;

public partial class KQ_ResultCtrl
{
    /// <summary>
    /// All battle points that the player has earned in this plunder, including those not reported yet.
    /// </summary>
    internal long PlunderBattlePoints
    {
        get
        {
            var vStage = Stage.OrNull();
            if (vStage == null)
                return 0;

            long lReported = (long)vStage.a_vPlunderPointData.Y;
            long lInRecord = Account.GetCharacterDB()?.a_lBattlePoint ?? 0;
            return lReported + lInRecord + vStage.GetUnreportedPoint(isFinish: false);
        }
    }

    /// <summary>Shows the guild's points and the battle points in place of experience and gold.</summary>
    public void ResetPlayerPoint()
    {
        var vStage = Stage.OrNull();
        if (vStage == null)
            return;

        long lGuildPoints = (long)vStage.a_vPlunderPointData.X;
        ShowWarGain(eLabelGroups.exp, "text_key_guild_area_category_003", "point_plunder", lGuildPoints);
        ShowWarGain(eLabelGroups.gold, "text_key_ui_personal_terri_point", "icon_sword", PlunderBattlePoints);
    }
}
