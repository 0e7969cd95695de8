namespace Orvane.Game;

public partial class KQ_AccountCtrl
{
    public virtual bool LoadAncient(JsonNode? vDATA)
    {
        if (vDATA == null)
            return false;

        foreach (var vCharacter in Heroes)
            vCharacter.ClearAncient();

        foreach (var vRow in vDATA)
            FindOwnerOrLog(vRow, "ancient force")?.ParseAncientForceData(vRow);

        foreach (var vCharacter in Heroes)
            vCharacter.AncientActiveCheck(vCharacter);

        return true;
    }
}
