using System.Reflection;
using System.Runtime.CompilerServices;

namespace Orvane.Desktop;

/// <summary>
/// Compiles code on another core before it is called. Otherwise compiling is most of what a first opening costs.
/// </summary>
public static class Precompiler
{
    private const BindingFlags Declared =
        BindingFlags.Instance
        | BindingFlags.Static
        | BindingFlags.Public
        | BindingFlags.NonPublic
        | BindingFlags.DeclaredOnly;

    /// <summary>Runs none of that code. The thread does not keep the process alive.</summary>
    public static Thread Start(params Assembly[] assemblies)
    {
        var thread = new Thread(() => Array.ForEach(assemblies, Compile))
        {
            Name = nameof(Precompiler),
            IsBackground = true,
            Priority = ThreadPriority.Lowest,
        };
        thread.Start();
        return thread;
    }

    private static void Compile(Assembly assembly)
    {
        foreach (var type in assembly.GetTypes())
        {
            foreach (
                var method in type.GetMethods(Declared)
                    .Concat<MethodBase>(type.GetConstructors(Declared))
                    .Where(HasOwnCode)
            )
            {
                Compile(method);
            }
        }
    }

    private static void Compile(MethodBase method)
    {
        try
        {
            // A virtual method that has not been given an entry point would be passed over.
            method.MethodHandle.GetFunctionPointer();
            RuntimeHelpers.PrepareMethod(method.MethodHandle);
        }
        catch (Exception failure) when (failure is not OutOfMemoryException)
        {
            // Code for another system may never be called here. If it is, its caller learns of the failure.
        }
    }

    private static bool HasOwnCode(MethodBase method) =>
        !method.ContainsGenericParameters && method.GetMethodBody() != null;
}
