namespace Orvane.Game;

public partial struct StateHash
{
    /// <summary>The hero's buffs, and what his ancient force is ready for.</summary>
    public void AddBuffs()
    {
        if (Account.GetCharacterDB() is not { } vHero)
            return;

        vHero.a_vBuffCMD.Watch(ref this);
        Add(vHero.a_vAncientForce?.a_iSetGroupID ?? 0);
        Add(vHero.a_vAncientForce?.a_bLiberate == true);
        Add(vHero.AncientForceCheck(vHero));
        Add(vHero.a_vBuffCMD.GetBuffDB((int)KQ_BuffID.AncientSoul)?.GetCool() > 0);
    }
}
