using System.Reflection;
using System.Runtime.CompilerServices;

namespace Orvane.Desktop;

/// <summary>
/// Compiles code on another core before it is needed. Otherwise the runtime compiles each method at its first call, and
/// a menu that opens for the first time would be slow.
/// </summary>
public static class Precompiler
{
    private const BindingFlags AllDeclaredMembers =
        BindingFlags.Instance
        | BindingFlags.Static
        | BindingFlags.Public
        | BindingFlags.NonPublic
        | BindingFlags.DeclaredOnly;

    /// <summary>
    /// Compiles all methods of the assemblies, without running them. The returned thread does not keep the process
    /// alive.
    /// </summary>
    public static Thread Start(params Assembly[] assemblies)
    {
        var thread = new Thread(() => Array.ForEach(assemblies, CompileAssembly))
        {
            Name = nameof(Precompiler),
            IsBackground = true,
            Priority = ThreadPriority.Lowest,
        };
        thread.Start();
        return thread;
    }

    private static void CompileAssembly(Assembly assembly)
    {
        foreach (var type in assembly.GetTypes())
        {
            var constructors = type.GetConstructors(AllDeclaredMembers);
            var methods = type.GetMethods(AllDeclaredMembers).Concat<MethodBase>(constructors);
            foreach (var method in methods.Where(CanCompile))
                Compile(method);
        }
    }

    /// <summary>Compiles a method without running it. Does nothing if that is not possible on this computer.</summary>
    private static void Compile(MethodBase method)
    {
        try
        {
            // Without this call, the runtime would skip virtual methods.
            method.MethodHandle.GetFunctionPointer();
            RuntimeHelpers.PrepareMethod(method.MethodHandle);
        }
        catch (Exception failure) when (failure is not OutOfMemoryException)
        {
            // Some methods are for another operating system and can't be compiled here. If the game calls one, the same
            // exception is thrown there.
        }
    }

    private static bool CanCompile(MethodBase method) =>
        !method.ContainsGenericParameters && method.GetMethodBody() != null;
}
