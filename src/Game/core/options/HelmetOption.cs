namespace Orvane.Game;

/// <summary>
/// Put on the helmet of one of the player's own heroes: it is not drawn while the option hides helmets.
/// </summary>
public sealed class HelmetOption : Component
{
    // The view is switched and not the object, which costumes hide for reasons of their own.
    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        Owner.Get<Renderer>().OrNull()?.Enabled = KQ_ResMGR.a_inst.a_HelmetHide == 0;
    }
}
