namespace Orvane.Game;

/// <summary>A mark that code shows and hides, for example on a skill that can be learned.</summary>
[LayoutRecord]
public class KQ_CanLearningMarkCtrl
{
    /// <summary>A component on the object of the mark.</summary>
    public KQ_GameObjCtrl? m_vMark;

    public bool a_Enable
    {
        get => m_vMark.Exists() && m_vMark.Owner.Active;
        set => m_vMark.OrNull()?.EnableObject(value);
    }
}

/// <summary>A colour that a layout sets and code reads.</summary>
public class KQ_ColorCtrl : KQ_SimpleComp
{
    /// <summary>The colour.</summary>
    public Colour m_vColor = Colour.White;

    public Colour a_vColor => m_vColor;
}

/// <summary>An effect for each element.</summary>
public class KQ_ElementCtrl : KQ_SimpleComp
{
    /// <summary>The effects, by <see cref="KQ_ElementType"/>.</summary>
    public SceneObject?[]? m_vElementFXs;

    public virtual SceneObject? GetElementFX(KQ_ElementType eType) => m_vElementFXs.At((int)eType);
}

/// <summary>Attaches an effect to a docking point of the unit that creates it, such as a hand.</summary>
public class KQ_DockingCtrl : KQ_SimpleComp
{
    /// <summary>The index of the docking point.</summary>
    public int m_iDockingPoint;

    public int a_iDockingPoint => m_iDockingPoint;
}
