namespace Orvane.Engine;

internal enum WorldHook
{
    ContactEnter,
    ContactStay,
    ContactExit,
    Touched,
    BeforeRender,
    AfterRender,
}

public abstract partial class Component
{
    /// <summary>Another volume has begun to overlap one of this object's, and one of the two is a trigger.</summary>
    protected virtual void OnContactEnter(Collider other) { }

    /// <summary>In every fixed step after the one that brought the contact.</summary>
    protected virtual void OnContactStay(Collider other) { }

    /// <summary>The volumes have parted or one was switched off. A destroyed one leaves without notice.</summary>
    protected virtual void OnContactExit(Collider other) { }

    /// <summary>A touch or click went down on one of this object's volumes.</summary>
    protected virtual void OnTouched() { }

    /// <summary>Before the camera on this object draws.</summary>
    protected virtual void OnBeforeRender() { }

    protected virtual void OnAfterRender() { }

    internal void Call(WorldHook hook, Collider? other)
    {
        if (!IsShown)
            return;
        try
        {
            switch (hook)
            {
                case WorldHook.ContactEnter:
                    OnContactEnter(other!);
                    break;
                case WorldHook.ContactStay:
                    OnContactStay(other!);
                    break;
                case WorldHook.ContactExit:
                    OnContactExit(other!);
                    break;
                case WorldHook.Touched:
                    OnTouched();
                    break;
                case WorldHook.BeforeRender:
                    OnBeforeRender();
                    break;
                case WorldHook.AfterRender:
                    OnAfterRender();
                    break;
            }
        }
        catch (Exception failure)
        {
            Log.Error($"On{hook} of {this} failed", failure);
        }
    }
}

public sealed partial class SceneObject
{
    internal void Tell(WorldHook hook, Collider? other = null)
    {
        for (int i = 0; i < components.Count; i++)
            components[i].Call(hook, other);
    }
}
