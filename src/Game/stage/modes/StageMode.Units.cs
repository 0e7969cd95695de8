namespace Orvane.Game;

// What a blow means, and who earns by it.
internal abstract partial class StageMode
{
    public virtual bool AreEnemies(KQ_UnitBase vUnit, KQ_UnitBase vOther) =>
        IsFreeForAll ? vUnit.m_lUnitID != vOther.m_lUnitID : vUnit.a_eRelationType != vOther.a_eRelationType;
}
