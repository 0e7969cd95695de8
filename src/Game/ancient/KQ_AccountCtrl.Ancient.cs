namespace Orvane.Game;

public partial class KQ_AccountCtrl
{
    /// <summary>
    /// Reads what the heroes have collected of ancient sets. Each set has ten items and a skill, which a hero can use
    /// after it was unlocked. The new data replaces all that was read before.
    /// </summary>
    public virtual bool LoadAncient(JsonNode? vDATA)
    {
        if (vDATA == null)
            return false;

        foreach (var vHero in Heroes)
            vHero.ClearAncient();

        foreach (var vRow in vDATA)
            FindOwnerOrLog(vRow, "ancient force")?.ParseAncientForceData(vRow);

        // Equip the ancient skill that each hero can use now. AncientActiveCheck does this for its argument.
        foreach (var vHero in Heroes)
            vHero.AncientActiveCheck(vHero);

        return true;
    }
}
