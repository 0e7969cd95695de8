namespace Orvane.Engine;

/// <summary>
/// Gives a lower-case element its meaning: &lt;label&gt; is built by the class LabelShorthand. The element's object
/// exists already, with name, active flag, layer, position, rotation and scale; its child elements are built
/// afterwards.
/// </summary>
public abstract class Shorthand
{
    public abstract void Build(LayoutElement element);
}

/// <summary>The root of a scene is an ordinary object.</summary>
internal sealed class SceneShorthand : Shorthand
{
    public override void Build(LayoutElement element) { }
}
