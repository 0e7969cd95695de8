namespace Orvane.Game;

/// <summary>What a character on show asks of the ancient force screen. It stays abstract until the screen is built.</summary>
public abstract partial class KQ_AncientForceUI : KQ_UIBaseEx
{
    /// <summary>Has the look of a weapon that is still sealed.</summary>
    public abstract KQ_MaterialCtrl? a_vWaeponMaterialCtrls { get; }

    /// <summary>Whether the shown character has liberated the chosen set.</summary>
    public abstract bool AncientLiberateCheck();
}
