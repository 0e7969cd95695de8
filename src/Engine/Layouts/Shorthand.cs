namespace Orvane.Engine;

/// <summary>
/// Builds an element whose name begins with a small letter: &lt;label&gt; is built by the class LabelShorthand. The
/// element's object already exists, and has its name, active flag, layer, position, rotation and scale. The child
/// elements are built afterwards.
/// </summary>
public abstract class Shorthand
{
    public abstract void Build(LayoutElement element);
}

/// <summary>&lt;scene&gt; is the root of a scene, and an ordinary object.</summary>
internal sealed class SceneShorthand : Shorthand
{
    public override void Build(LayoutElement element) { }
}
