namespace Orvane.Game;

public partial class KQ_AccountCtrl
{
    /// <summary>Replaces the progress of all heroes with ancient sets.</summary>
    public virtual bool LoadAncient(JsonNode? vDATA)
    {
        if (vDATA == null)
            return false;

        foreach (var vHero in Heroes)
            vHero.ClearAncient();

        foreach (var vRow in vDATA)
            FindOwnerOrLog(vRow, "ancient force")?.ParseAncientForceData(vRow);

        foreach (var vHero in Heroes)
            vHero.AncientActiveCheck(vHero);

        return true;
    }
}
