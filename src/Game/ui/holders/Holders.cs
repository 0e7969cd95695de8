namespace Orvane.Game;

/// <summary>A mark that code switches on and off.</summary>
[LayoutRecord]
public class KQ_CanLearningMarkCtrl
{
    /// <summary>The holder on the mark's object.</summary>
    public KQ_GameObjCtrl? m_vMark;

    public bool a_Enable
    {
        get => m_vMark.Exists() && m_vMark.Owner.Active;
        set => m_vMark.OrNull()?.EnableObject(value);
    }
}

/// <summary>A colour that a layout gives to code.</summary>
public class KQ_ColorCtrl : KQ_SimpleComp
{
    /// <summary>The colour.</summary>
    public Colour m_vColor = Colour.White;

    public Colour a_vColor => m_vColor;
}

/// <summary>One effect for each element.</summary>
public class KQ_ElementCtrl : KQ_SimpleComp
{
    /// <summary>By <see cref="KQ_ElementType"/>.</summary>
    public SceneObject?[]? m_vElementFXs;

    public virtual SceneObject? GetElementFX(KQ_ElementType eType) => m_vElementFXs.At((int)eType);
}

/// <summary>Makes an effect follow a point of whatever spawns it.</summary>
public class KQ_DockingCtrl : KQ_SimpleComp
{
    /// <summary>The index of the owner's docking point.</summary>
    public int m_iDockingPoint;

    public int a_iDockingPoint => m_iDockingPoint;
}
