namespace Orvane.Game;

// What a blow means, and who earns by it.
internal abstract partial class StageMode
{
    public virtual bool AreEnemies(KQ_UnitBase vUnit, KQ_UnitBase vOther) =>
        EachForHimself ? vUnit.m_lUnitID != vOther.m_lUnitID : vUnit.a_eRelationType != vOther.a_eRelationType;

    /// <summary>Whom this client pays for a hit that the room has confirmed. The others see to their own.</summary>
    public virtual KQ_UnitBase? EarnerOf(KQ_UnitBase vAttacker) => vAttacker.CanREV() ? null : vAttacker;

    /// <summary>A blow has landed in a room, which has yet to confirm it.</summary>
    public virtual void OnBlow(KQ_UnitBase vAttacker, KQ_UnitBase vVictim, bool bFatal) { }
}
