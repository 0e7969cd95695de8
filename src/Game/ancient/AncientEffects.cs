namespace Orvane.Game;

/// <summary>The looks of an ancient skill's effect, one for each element.</summary>
public class KQ_AncientElementalCtrl : KQ_SimpleComp
{
    /// <summary>The effect objects, in the order of the elements.</summary>
    public SceneObject?[] m_vAncinetFXs = [];

    public SceneObject?[] a_vAncinetFXs => m_vAncinetFXs;
}

/// <summary>The extra effects of an ancient skill whose passives are open.</summary>
public class KQ_AncientAdditionalEffectCtrl : KQ_SimpleComp
{
    /// <summary>The effect for an opened category.</summary>
    public SceneObject? m_vGroupOpenEffect;

    /// <summary>The effect for all categories opened.</summary>
    public SceneObject? m_vAllOpenEffect;

    /// <summary>Effect templates may bind this by name; it has nothing to do.</summary>
    public void CheckAncientPassive() { }
}
