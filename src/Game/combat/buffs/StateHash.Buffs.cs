namespace Orvane.Game;

public partial struct StateHash
{
    /// <summary>
    /// Adds the hero's buffs and the state of their ancient force to the hash. When the hash changes, the views that
    /// show them are updated.
    /// </summary>
    public void AddBuffs()
    {
        if (Account.GetCharacterDB() is not { } vHero)
            return;

        vHero.a_vBuffCMD.AddBuffIDs(ref this);
        Add(vHero.a_vAncientForce?.a_iSetGroupID ?? 0);
        Add(vHero.a_vAncientForce?.a_bLiberate == true);
        Add(vHero.HasWholeAncientSet);

        // The cooldown decides whether the player can call the ancient soul.
        Add(vHero.a_vBuffCMD.GetBuffDB((int)KQ_BuffID.AncientSoul)?.GetCool() > 0);
    }
}
