namespace Orvane.Game;

/// <summary>
/// Belongs on the helmets of the player's own heroes. Does not draw the helmet while the option "hide helmets" is on.
/// </summary>
public sealed class HelmetOption : Component
{
    // Switches the renderer instead of the object, because costumes already show and hide the object.
    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        Owner.Get<Renderer>().OrNull()?.Enabled = KQ_ResMGR.a_inst.a_HelmetHide == 0;
    }
}
