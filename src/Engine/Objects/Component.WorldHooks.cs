namespace Orvane.Engine;

/// <summary>Hooks that physics, clicks and cameras call on all components of an object.</summary>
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
    /// <summary>
    /// Called when another collider begins to overlap a collider of this object. At least one of the two is a trigger.
    /// </summary>
    protected virtual void OnContactEnter(Collider other) { }

    /// <summary>Called in every fixed step while the overlap lasts, beginning with the second one.</summary>
    protected virtual void OnContactStay(Collider other) { }

    /// <summary>
    /// Called when the colliders no longer overlap or one of them is switched off. Not called if the other collider is
    /// destroyed.
    /// </summary>
    protected virtual void OnContactExit(Collider other) { }

    /// <summary>Called when the player presses on a collider of this object with the mouse or a finger.</summary>
    protected virtual void OnTouched() { }

    /// <summary>Called before the camera on this object draws.</summary>
    protected virtual void OnBeforeRender() { }

    /// <summary>Called after the camera on this object has drawn.</summary>
    protected virtual void OnAfterRender() { }

    /// <summary>Runs a hook if the component is shown, and logs its exception, if it throws one.</summary>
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
    /// <summary>Runs a hook of all components on this object.</summary>
    internal void CallWorldHook(WorldHook hook, Collider? other = null)
    {
        for (int i = 0; i < components.Count; i++)
            components[i].Call(hook, other);
    }
}
