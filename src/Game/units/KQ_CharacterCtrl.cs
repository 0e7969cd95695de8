namespace Orvane.Game;

/// <summary>The unit of a player or a bot.</summary>
public partial class KQ_CharacterCtrl : KQ_AnimatableUnit
{
    private KQ_RelationType m_eRelationType;

    /// <summary>What it is to the player at this machine.</summary>
    public override KQ_RelationType a_eRelationType { get => m_eRelationType; set => m_eRelationType = value; }

    public override KQ_RelationType GetRelationType() => m_eRelationType;
}
