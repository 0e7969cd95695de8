namespace Orvane.Engine;

/// <summary>
/// A call that is run later, for example by a button: a method of an object, and the arguments for it. Layouts write it
/// as <c>click="#shop.Buy(3)"</c>, and code passes the method's name with <c>nameof</c>.
/// </summary>
public sealed class Callback(object target, string operationName, params object?[]? values)
{
    private object?[] values = values is { Length: > 0 } ? [.. values] : [];

    /// <summary>The object whose method is called, or null if it has been destroyed.</summary>
    public object? Target => target is EngineObject { Lifecycle: Lifecycle.Destroyed } ? null : target;

    public string OperationName { get; } = operationName;

    /// <summary>The arguments.</summary>
    public IReadOnlyList<object?> Values => values;

    /// <summary>True if the callback is removed from its list when the list runs.</summary>
    public bool Once { get; init; }

    /// <summary>Sets an argument. Arguments before it that have no value yet become null.</summary>
    public void SetValue(int index, object? value)
    {
        if (index >= values.Length)
            Array.Resize(ref values, index + 1);
        values[index] = value;
    }

    /// <summary>
    /// Calls the method, or starts it as a coroutine if it is an iterator. Returns false if the target has been
    /// destroyed. Also returns false, and logs an error, if the target has no such method or the method throws an
    /// exception.
    /// </summary>
    public bool Run()
    {
        object? currentTarget = Target;
        if (currentTarget == null)
            return false;

        try
        {
            var operation = Operation.ChooseOverload(currentTarget.GetType(), OperationName, values);
            object? result = operation.Invoke(currentTarget, values);
            if (result is IEnumerator steps && currentTarget is Component owner)
                owner.Start(steps);
            return true;
        }
        catch (Exception failure)
        {
            Log.Error($"The operation {this} failed", failure);
            return false;
        }
    }

    public override string ToString() => $"{OperationName} of {target}";

    /// <summary>Returns the same callback for a cloned object.</summary>
    /// <param name="copies">
    /// The cloned objects and their copies. References to these objects are replaced; all others stay the same.
    /// </param>
    internal Callback WithReplacedObjects(Dictionary<EngineObject, EngineObject> copies)
    {
        object? Replace(object? value) => value is EngineObject part ? copies.GetValueOrDefault(part, part) : value;

        return new Callback(Replace(target)!, OperationName, Array.ConvertAll(values, Replace)) { Once = Once };
    }
}
