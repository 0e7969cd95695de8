namespace Orvane.Game;

// Relations between units.
internal abstract partial class StageMode
{
    /// <summary>True if two units can hurt each other.</summary>
    public virtual bool AreEnemies(KQ_UnitBase vUnit, KQ_UnitBase vOther) =>
        IsFreeForAll ? vUnit.m_lUnitID != vOther.m_lUnitID : vUnit.a_eRelationType != vOther.a_eRelationType;
}
