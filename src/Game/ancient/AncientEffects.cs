namespace Orvane.Game;

/// <summary>Effect of an ancient skill, which looks different for each element.</summary>
public class KQ_AncientElementalCtrl : KQ_SimpleComp
{
    /// <summary>Effects by <see cref="KQ_ElementType"/>.</summary>
    public SceneObject?[] m_vAncinetFXs = [];

    public SceneObject?[] a_vAncinetFXs => m_vAncinetFXs;
}

/// <summary>More effects of an ancient skill, for heroes with the passive skills of ancient sets.</summary>
public class KQ_AncientAdditionalEffectCtrl : KQ_SimpleComp
{
    /// <summary>Shown if the hero has the passive skill of the lineage.</summary>
    public SceneObject? m_vGroupOpenEffect;

    /// <summary>Shown if the hero has the passive skills of all lineages.</summary>
    public SceneObject? m_vAllOpenEffect;

    /// <summary>Does nothing. Templates of effects may call it by this name.</summary>
    public void CheckAncientPassive() { }
}
