#ifdef DEPTH
void main() {}
#else
uniform sampler2D picture;
uniform sampler2D noise;
uniform sampler2DShadow shadowMap;

// With bloom, the alpha says how much a pixel glows.
out vec4 result;

// Returns 1 in the sun and 0 in a shadow. Shadows fade out at the edge of the shadow map.
float sunlit(vec3 at) {
    float beyond = saturate((max(abs(at.x), abs(at.y)) - 0.85) / 0.15);
    at = at * 0.5 + 0.5;
#if SHADOW_TAPS == 1
    float lit = texture(shadowMap, at);
#else
    vec3 reach = vec3(SHADOW_TEXEL, SHADOW_TEXEL, 0.0);
    float lit = 0.25 * (texture(shadowMap, at + vec3(-0.5, -1.2, 0.0) * reach) + texture(shadowMap, at + vec3(1.2, -0.5, 0.0) * reach)
        + texture(shadowMap, at + vec3(0.5, 1.2, 0.0) * reach) + texture(shadowMap, at + vec3(-1.2, 0.5, 0.0) * reach));
#endif
    return mix(lit, 1.0, beyond);
}

#if defined(HIDES_SUBJECT) && !defined(SKINNED)
float checker(vec2 at) { return fract(at.x * 0.5 + at.y * at.y * 0.75); }

// Returns a value from 0 to 1 that is different for neighbouring pixels. Leaving out all pixels above some value makes a mesh evenly
// transparent.
float dither(vec2 pixel) { return checker(floor(pixel * 0.5)) * 0.25 + checker(floor(pixel)); }
#endif

void main() {
#ifdef HIDES_SUBJECT
    vec2 fromSubject = (gl_FragCoord.xy - SUBJECT) / SUBJECT_RADIUS;
#ifdef SKINNED
    // A figure in front of the subject gets a depth behind it, so that the subject is drawn over it. The figure must not get behind the
    // ground, and its own parts must keep their order.
    float up = gl_FragCoord.y - SUBJECT_FEET;
    float back = min(SUBJECT_BACK, GROUND_DEPTH + up * (up > 0.0 ? GROUND_BEHIND : GROUND_BEFORE));
    bool hides = length(fromSubject) < 1.0 && gl_FragCoord.z < back;
#ifdef VEIL
    if (!hides) discard;
#else
    gl_FragDepth = hides ? mix(back, gl_FragCoord.z, 0.01) : gl_FragCoord.z;
#endif
    float dimming = gl_FragCoord.z < SUBJECT_FRONT ? SUBJECT_SHADE * (1.0 - smoothstep(0.3, 1.0, length(fromSubject))) : 0.0;
#else
    float kept = smoothstep(0.55, 1.0, length(fromSubject * vec2(SUBJECT_SLIMNESS, 1.0)));
    kept = max(kept, 1.0 - smoothstep(0.0, 0.12, (gl_FragCoord.y - SUBJECT_FEET) / SUBJECT_RADIUS)) * 0.94 + 0.06;
    if (gl_FragCoord.z < SUBJECT_DEPTH && dither(gl_FragCoord.xy) >= kept) discard;
#endif
#endif
    vec4 texel = vec4(1.0);
#if defined(TEXTURED)
    texel = texture(picture, vUv);
#elif defined(GRAINY)
#ifdef PIXEL_LIGHT
    const float depth = 0.36;
#else
    // Here the noise is added to the finished colour. It is weaker, because nothing softens it afterwards.
    const float depth = 0.22;
#endif
    texel.rgb += (texture(noise, mix(vGrain.xy, vGrain.zz, vSide)).r - 0.5) * depth * vGrain.w;
#endif

    float ember = 0.0;
#ifdef DISSOLVE
    vec3 cell = fract(floor(vLocal * 26.0) * 0.3183 + 0.1) * 17.0;
    float left = fract(cell.x * cell.y * cell.z * (cell.x + cell.y + cell.z)) * 0.7 + saturate(vLocal.y * 0.5) * 0.3 - DISSOLVED;
    if (left < 0.0) discard;
    ember = 1.0 - smoothstep(0.0, 0.12, left);
#endif

#if defined(UNLIT)
    float alpha = vColor.a * texel.a;
    result = vec4(vColor.rgb * texel.rgb * alpha, alpha * COVERS);
#else
#ifdef PIXEL_LIGHT
    vec3 normal = normalize(vNormal.xyz);
    vec3 surface = vec3(vWorld.w, vNormal.w, vLamps.w);
    vec3 albedo = vColor.rgb * texel.rgb * texel.rgb;
    vec3 fromSun;
    vec3 light = shade(albedo, normal, vWorld.xyz, surface, vColor.a, vLamps.rgb, fromSun);
    light += fromSun * sunlit(inShadowMap(vWorld.xyz, normal));
    result = vec4(mix(develop(light), vFog.rgb, vFog.a), max(max(surface.z, ember), FLASH.a * 0.35));
#elif SHADOW_TAPS > 0
    vec3 lit = mix(vShaded.rgb, vColor.rgb, sunlit(vInShadowMap));
    result = vec4(lit * mix(vec3(1.0), texel.rgb, vColor.a), max(vShaded.a, ember));
#else
    result = vec4(vColor.rgb * mix(vec3(1.0), texel.rgb, vColor.a), 1.0);
#endif
    result.rgb = mix(result.rgb, vec3(1.0, 0.62, 0.25), ember);
#endif
#if defined(HIDES_SUBJECT) && defined(SKINNED)
    result.rgb *= 1.0 - dimming;
#ifdef VEIL
    // The figure gets more opaque towards the edge of the area in which it is transparent.
    result = vec4(result.rgb, 1.0) * mix(0.3, 1.0, smoothstep(0.75, 1.0, length(fromSubject)));
#endif
#endif
}
#endif
