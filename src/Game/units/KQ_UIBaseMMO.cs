namespace Orvane.Game;

/// <summary>The controller of a scene that is shared with other players.</summary>
public partial class KQ_UIBaseMMO : KQ_UIBaseEx
{
    protected KQ_CharacterCtrl? m_vMainChar;

    /// <summary>The player's own character.</summary>
    public KQ_CharacterCtrl? a_vMainChar => m_vMainChar;

    public virtual void MoveMAIN(KQ_AnimatableUnit? vGOAL) => MoveUNIT(m_vMainChar, vGOAL);
}
