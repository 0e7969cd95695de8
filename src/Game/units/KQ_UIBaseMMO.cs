namespace Orvane.Game;

/// <summary>The controller of a scene that is shared with other players.</summary>
public partial class KQ_UIBaseMMO : KQ_UIBaseEx
{
    /// <summary>The stick, once it has been made.</summary>
    public KQ_JoystickCtrl? a_vJoystickCtrl { get; protected set; }

    protected KQ_CharacterCtrl? m_vMainChar;

    /// <summary>The player's own character.</summary>
    public KQ_CharacterCtrl? a_vMainChar => m_vMainChar;

    /// <summary>The answer to a search for an opponent that was started from within a stage.</summary>
    public virtual void ArenaMatchResult(CS_PVP_ACK vMSG) { }

    public virtual void MoveMAIN(KQ_AnimatableUnit? vGOAL) => MoveUNIT(m_vMainChar, vGOAL);
}
