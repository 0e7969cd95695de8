namespace Orvane.Engine;

/// <summary>
/// A target, the name of one of its operations and the values bound to it. Write the name with <c>nameof</c>.
/// </summary>
public sealed class Callback(object target, string operationName, params object?[]? values)
{
    private object?[] values = values is { Length: > 0 } ? [.. values] : [];

    /// <summary>Null once an engine object has been destroyed.</summary>
    public object? Target => target is EngineObject { Lifecycle: Lifecycle.Destroyed } ? null : target;

    public string OperationName { get; } = operationName;

    public IReadOnlyList<object?> Values => values;

    /// <summary>Whether the operation is marked as <see cref="HarmlessAttribute"/>.</summary>
    public bool IsHarmless =>
        Array.TrueForAll(Operation.GetOverloads(target.GetType(), OperationName), static operation =>
            operation.IsHarmless
        );

    /// <summary>It leaves its list when the list runs.</summary>
    public bool Once { get; init; }

    /// <summary>Replaces a bound value; places before it that had none stay empty.</summary>
    public void SetValue(int index, object? value)
    {
        if (index >= values.Length)
            Array.Resize(ref values, index + 1);
        values[index] = value;
    }

    /// <summary>
    /// Calls the operation, or starts it as a routine of the target if it is an iterator. False when the target is
    /// dead, and when the operation is missing or throws, which is logged.
    /// </summary>
    public bool Run()
    {
        if (Target is not { } living)
            return false;
        try
        {
            object? result = Operation.Choose(living.GetType(), OperationName, values).Invoke(living, values);
            if (result is IEnumerator steps && living is Component owner)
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

    internal Callback Repointed(Func<object?, object?> repoint) =>
        new(repoint(target)!, OperationName, Array.ConvertAll(values, value => repoint(value))) { Once = Once };
}
